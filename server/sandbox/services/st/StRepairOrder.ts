import { among, fitting, from, like, newestFirst, pageOf, until } from '../../engine/list'
import { mustHave } from '../../engine/rights'
import { paged, refuse, service, type Fields } from '../../service'
import { owns } from '../../storeTerminal/requestedSupplies'
import { findRepair, note, repairs, repairStates, saveRepair, type Repair } from '../../storeTerminal/repairs'

/** When the head office has answered. */
const checkedAt = ({ log, status }: Repair) =>
  [3, 4, 8, 9, 12, 13].includes(status) ? (log as Fields[]).at(-1)?.checkTime : undefined
const row = ({ log: _log, ...repair }: Repair) => ({ ...repair, billStatusName: repairStates[repair.status] })

/** Repairs in the shops. */
export default service(['APP-StoreTerminal'], {
  GetAll(request) {
    const { input, world } = request
    const matchingRepairs = fitting(
      repairs(world).filter((repair) => owns(request, repair)),
      input,
      {
        billCode: like('billCode'),
        ouIds: among('ouId'),
        shopIds: among('shopId'),
        status: among('status'),
        startTime: from('createdTime'),
        endTime: until('createdTime'),
        checkStartTime: (repair, asked) => from('at')({ at: checkedAt(repair) }, asked),
        checkEndTime: (repair, asked) => until('at')({ at: checkedAt(repair) }, asked),
      },
    )
    return pageOf(newestFirst(matchingRepairs as (Repair & { createdTime: string })[]), input, row)
  },
  Get: (request) => row(findRepair(request, request.input.id)),
  GetCard: (request) => ({
    orderId: findRepair(request, request.input.orderId).id,
    repairMode: findRepair(request, request.input.orderId).status === 8 ? '上门维修' : '更换新品',
  }),
  CreateOrder: saveRepair,
  UpdateOrder: saveRepair,
  UpdateStatus(request) {
    mustHave(request.user, 'repairBill', 'Send')
    const repair = findRepair(request, request.input.id)
    if (![1, 11, 12].includes(repair.status)) refuse('单据已生效请勿重复提交')
    repair.status = 10
    note(repair, request, '送审')
    return true
  },
  UpdateUnStatus(request) {
    mustHave(request.user, 'repairBill', 'AntiSend')
    const repair = findRepair(request, request.input.id)
    if (repair.status !== 10) refuse('维修单未送审')
    repair.status = 1
    note(repair, request, '反送审')
    return true
  },
  Delete(request) {
    mustHave(request.user, 'repairBill', 'Delete')
    const repair = findRepair(request, request.input.id)
    if (![1, 11, 12].includes(repair.status)) refuse(`维修单${repairStates[repair.status]},不能删除`)
    repairs(request.world).splice(repairs(request.world).indexOf(repair), 1)
  },
  GetLog: (request) => paged(findRepair(request, request.input.id).log as Fields[], { maxResultCount: 100 }),
  DeletePhoto(request) {
    const hasPhoto = ({ attachList }: Repair) => attachList.some(({ id }: Fields) => id === Number(request.input.id))
    const repair = repairs(request.world).find((one) => hasPhoto(one) && owns(request, one)) ?? refuse('附件不存在')
    if (![1, 11, 12].includes(repair.status)) refuse('维修单不能修改')
    repair.attachList = repair.attachList.filter(({ id }: Fields) => id !== Number(request.input.id))
  },
})
