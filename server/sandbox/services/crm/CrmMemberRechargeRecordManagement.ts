import { among, fitting, from, like, pageOf, until } from '../../engine/list'
import { owns } from '../../engine/ownership'
import { total } from '../../engine/views'
import { recharges } from '../../memberSystem/recharges'
import { service } from '../../service'
import { atTill } from '../../till/access'

export default service(atTill(), {
  GetALLRechargeDaybDic(request) {
    const { input, world } = request
    const operators = String(input.createBys ?? '').split(',')
    const names = world.accounts.filter(({ userCode }) => operators.includes(userCode)).map(({ userName }) => userName)
    const ownRecharges = recharges(world).filter(({ channelId }) => owns(request, { shopId: channelId }))
    const found = fitting(ownRecharges, input, {
      cardCode: like('cardCode'),
      memberName: like('memberName'),
      mobile: like('moblie'),
      billNo: like('billNo'),
      billType: among('billTypeId'),
      channelIds: among('channelId'),
      personnelIds: among('personnelId'),
      createBys: ({ createBy }) => names.includes(String(createBy)),
      rechargeTimeBegin: from('rechargeTime'),
      rechargeTimeEnd: until('rechargeTime'),
    })
    return {
      pagedResultDtoList: pageOf(found, input, (record) => record),
      totalDto: { rechargeAmount: total(found, 'rechargeAmount'), presentAmount: total(found, 'presentAmount') },
    }
  },
})
