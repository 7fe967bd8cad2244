import { reactive } from 'vue'
import { choiceRows, headerFormOf } from '@/bills/header'
import { useRecordCopy, type RecordRow } from '@/records'
import { useScope } from '@/store'
import { moreLocks } from './fieldLocks'
import { setApplicationMainDataStorage, setApplicationMainDataBack } from './kept'
import { request } from './request'
import { requestKind } from './requestKind'
import { useRequestHeader } from './useRequestHeader'

type Picked = Parameters<ReturnType<typeof useRequestHeader>['goSelect']>[0]
type Header = ReturnType<typeof request.newHeader>

/** The fields that are picked: field, label, and the field for the choice's name. */
export const pickedFields: [Picked, [key: string, text: string], name: string][] = [
  ['moveMode', ['moveModeName', '调拨方式'], 'moveModeName'],
  ['outOu', ['organizationOut', '调出组织'], 'outOuName'],
  ['outStock', ['transferStockName', '调出仓库'], 'outStockName'],
  ['inOu', ['transferToOrganization', '调入组织'], 'inOuName'],
  ['inStock', ['inStockName', '调入仓库'], 'inStockName'],
  ['modeTransport', ['modeTransport', '运输方式'], 'transportModeName'],
  ['logisticsCompany', ['logisticsCompany', '物流公司'], 'logisticsName'],
]

/** The fields that are typed, and the days. */
export const enteredRows: RecordRow<Header>[] = [
  { kind: 'area', label: ['area', '所在地区'], field: 'adAreaLevel1' },
  { kind: 'text', label: ['completeAddress', '收货地址'], field: 'completeAddress', long: true },
  { kind: 'text', label: ['receiverName', '收货人'], field: 'receiverName' },
  { kind: 'text', label: ['receiverPhone', '收货电话'], field: 'receiverPhone', type: 'tel' },
  { kind: 'text', label: ['ManualCode', '手工单号'], field: 'manualCode' },
  { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
  { kind: 'date', label: ['BillDate', '开单日期'], field: 'billDate', keeps: true },
  { kind: 'date', label: ['preOutDate', '预计调出'], field: 'preOutDate', keeps: true },
]

/** All of a request's header, as a copy that takes effect once it is confirmed. */
export function useMore() {
  // `get` and not `take`: after a reload the page shows the same again.
  const pageInput = setApplicationMainDataStorage.get()
  const { from = '', ifShopQueryAssignment = false, systemParams = {} } = pageInput?.defaParams ?? {}
  const parameters = reactive({ ...request.parameters.own, ...systemParams })
  const picked = choiceRows<Header, Picked>(() => choices, pickedFields)
  const { form, confirm } = useRecordCopy({
    record: pageInput?.data ?? request.newHeader(),
    rows: [...picked, ...enteredRows],
    isEditable: !!pageInput?.isModifiable,
    answer: (changes) => setApplicationMainDataBack.set(changes),
  })
  const choices = useRequestHeader(headerFormOf(form), {
    kind: requestKind(from),
    scope: useScope(),
    locks: moreLocks,
    parameters: () => parameters,
    isAssigned: () => ifShopQueryAssignment,
  })
  return { form, confirm }
}
