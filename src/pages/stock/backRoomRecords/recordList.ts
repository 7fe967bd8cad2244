import { inAnyState, loadEmployee } from '@/backRoom'
import type { BillListKind } from '@/bills/list'
import { GET_DAY, patch } from '@/common'
import { directions, type MoveRecord } from './record'

const query = () => ({
  RouteName: 'otherOutOfStockApply',
  groupId: 0,
  ouId: 0,
  stockId: 0,
  moveType: 0,
  senderOrReceiverName: '',
  ...inAnyState,
  ascOrDesc: 0,
  billTimeStart: GET_DAY(-1000, 'begin'),
  billTimeEnd: GET_DAY(0, 'end'),
  sorting: 0,
})

/** The records of the warehouse in which this device works. */
export const recordList: BillListKind<ReturnType<typeof query>, MoveRecord> = {
  pageKey: 'backWarehouseRecordQuery',
  url: 'InvMoveRecordManagment/QueryMoveRecord',
  query,
  isOfStock: true,
  async presets(asked) {
    const { groupId, ouId, stockId } = await loadEmployee()
    patch(asked, { groupId, ouId, stockId })
  },
  tabs: directions.map((text, moveType) => ({ text, fields: { moveType } })),
  search: [{ field: 'senderOrReceiverName', text: ['senderOrReceiver', '送货人 / 领货人'] }],
  filters: [{ kind: 'dates', label: ['date', '日期'], from: 'billTimeStart', to: 'billTimeEnd' }],
  detail: (id) =>
    `pages/inv/backWarehouseRecordQuery/backWarehouseRecordQueryDetail/backWarehouseRecordQueryDetail?id=${id}`,
}
