/*
 * Appends the server's records of the members in service on the vehicle's class to its setup,
 * ordered by their places.
 */
#include "state/crew/members/MemberDataManager.h"
#include "state/garage/vehicles/AVehicle.h"
#include "state/garage/vehicles/VehicleFittings.h"

// The crew of the vehicle's class.
void MemberFitting(const AVehicle& vehicle, VehicleSetup& setup) {
  for (const auto& member :
       MemberDataManager::Ins().GetCurSelectMemberListByVehicletype(MemberVehicleTypeEnum(vehicle.VehicleType())))
    setup.All<PROTO_MEMBER::TMember>().push_back(member->serverMember);
}
