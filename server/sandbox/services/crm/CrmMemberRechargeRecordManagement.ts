import { among, fitting, like, pageOf } from '../../engine/list'
import { total } from '../../engine/views'
import { recharges } from '../../memberSystem/recharges'
import { service } from '../../service'

export default service({
  GetALLRechargeDaybDic({ input, world }) {
    const found = fitting(recharges(world), input, {
      cardCode: like('cardCode'), memberName: like('memberName'), mobile: like('moblie'), billNo: like('billNo'), billType: among('billTypeId'), channelIds: among('channelId'), personnelIds: among('personnelId'),
    })
    return { pagedResultDtoList: pageOf(found, input, (record) => record), totalDto: { rechargeAmount: total(found, 'rechargeAmount'), presentAmount: total(found, 'presentAmount') } }
  },
})
