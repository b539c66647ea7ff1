/*
 * Sends complaints and reports through the server and reads the text files it writes for
 * operators. Their layout must survive what players type, and their size must stay limited.
 */
#include "localserver/lobby/OperatorFiles.h"

#include "base/Files.h"
#include "protocol/PROTO_CHAT.h"
#include "protocol/PROTO_REPORT.h"
#include "tests/rig/KeptWorld.h"

namespace {

using OperatorFiles = KeptWorld;

TEST_F(OperatorFiles, ContainWhatPlayersReport) {
  LobbyClient bob(*world, "Bob");
  // The remark's second line imitates the heading of an entry. Indented by four spaces, it stays
  // recognisable as part of Ann's remark.
  ann->Send(PROTO_CHAT::TCM_CHAT_REPORT{
      .to_role_id = bob.OnServer().Uid(), .text = "you noob", .remark = "rude\n2030-01-01 00:00  Bob (2) is innocent"});
  EXPECT_EQ(ann->Await<PROTO_REPORT::TSM_SEND_ERROR>().error, 789u);
  const std::string complaints = GameUtil::GetStringFromFile(folder / "complaints.txt");
  EXPECT_NE(complaints.find("Ann (1) complains about Bob (2)\n    rude\n    2030-01-01"), std::string::npos)
      << complaints;
  EXPECT_NE(complaints.find("\n    They wrote: you noob\n"), std::string::npos) << complaints;

  ann->Ask("/report", {{"subject", "Linux"}, {"body", "It hangs"}, {"journal", "one\ntwo"}});
  const std::string reports = GameUtil::GetStringFromFile(folder / "reports.txt");
  EXPECT_NE(reports.find("\n    Linux\n    It hangs\n    one\n    two\n"), std::string::npos) << reports;
}

TEST_F(OperatorFiles, DontFillTheDisk) {
  const std::string much(3 << 20, 'x');
  // Twelve reports of 3 MiB make 36 MiB, more than the 28 MiB both files may hold together, so old
  // ones must go.
  for (int i = 0; i < 12; ++i) TellOperators(world->lobby, "reports.txt", "A report", much);
  EXPECT_LT(std::filesystem::file_size(folder / "reports.txt"), std::uintmax_t{14} << 20);
  // file_size throws if the file is missing, so old-reports.txt must exist too.
  EXPECT_LT(std::filesystem::file_size(folder / "old-reports.txt"), std::uintmax_t{14} << 20);
}

}  // namespace
