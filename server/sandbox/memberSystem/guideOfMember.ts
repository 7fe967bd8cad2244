import { refuse, type Fields } from '../service'
import type { World } from '../world'
import { employees } from '../world/employees'

/** Employees are members too, each with their own phone number. One of three has never requested a card. */
const staffMembers = (world: World) =>
  world.keep('staffMembers', () =>
    employees(world)
      .filter(({ id }) => id % 3)
      .map(({ id, employeeName, mobile }) => ({
        cardcode: `VIPE${id}`,
        memberName: employeeName,
        mobile,
        svrEmployeeCode: 'E1011',
        svrEmployeeName: '林晓',
        svrShopName: '人民路店',
      })),
  )
const staffMemberOf = (world: World, { mobile }: Fields) =>
  staffMembers(world).find((member) => member.mobile === mobile) ?? refuse('会员不存在')

/** The guide of a member, found and changed by the member's mobile. */
export const guideOperations = {
  QueryMemberSvr: (world: World, input: Fields) => ({ data: staffMemberOf(world, input) }),
  ChangeMemberSvr(world: World, input: Fields) {
    const employee =
      employees(world).find(({ employeeCode }) => employeeCode === input.svrEmployeeCode) ?? refuse('导购不存在')
    const shop = world.shops.find(({ shopCode }) => shopCode === input.svrShopCode) ?? refuse('店铺不存在')
    Object.assign(staffMemberOf(world, input), {
      svrEmployeeCode: employee.employeeCode,
      svrEmployeeName: employee.employeeName,
      svrShopName: shop.shopName,
    })
    return {}
  },
}
