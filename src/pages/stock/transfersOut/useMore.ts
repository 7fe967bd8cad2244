import { reactive } from 'vue'
import { GET_SYSTEM_PARAM, showError } from '@/api'
import type { TransferHeader } from '@/bills/bill'
import { choiceRows, headerFormOf } from '@/bills/header'
import { patch } from '@/common'
import { useRecordCopy, type Choice, type RecordRow } from '@/records'
import { useScope } from '@/store'
import { moreLocks } from './fieldLocks'
import { setInventoryPageStorage, setInventoryPageBack } from './kept'
import { ownSides } from './ownSides'
import { transferOut } from './transferOut'
import { useTransferHeader } from './useTransferHeader'

type Picked = Parameters<ReturnType<typeof useTransferHeader>['goSelect']>[0]
type Row = RecordRow<TransferHeader>
const text = (field: keyof TransferHeader, label: Row['label'], more: Partial<Row & { kind: 'text' }> = {}): Row => ({
  kind: 'text',
  field,
  label,
  ...more,
})
const day = (field: keyof TransferHeader, label: Row['label']): Row => ({ kind: 'date', field, label, keeps: true })

/** The fields that are picked: field, label, and the field for the choice's name. */
export const pickedFields: [Picked, [key: string, text: string], name: string][] = [
  ['outOu', ['organizationOut', '调出组织'], 'outOuName'],
  ['outStock', ['transferStockName', '调出仓库'], 'outStockName'],
  ['inOu', ['transferToOrganization', '调入组织'], 'inOuIdName'],
  ['inStock', ['inStockName', '调入仓库'], 'inStockName'],
  ['moveMode', ['moveMode', '调拨方式'], 'moveModeName'],
  ['modeTransport', ['modeTransport', '运输方式'], 'transportModeName'],
  ['logisticsCompany', ['logisticsCompany', '物流公司'], 'logisticsName'],
]

/** The types of a transfer, which follow from its two warehouses. */
const moveTypes: Choice[] = [
  { value: 1, text: ['warehouseToWarehouse', '仓到仓'] },
  { value: 2, text: ['shopToShop', '店到店'] },
  { value: 3, text: ['warehouseToShop', '仓到店'] },
  { value: 4, text: ['shopToWarehouse', '店到仓'] },
]

/** All other fields. */
export const otherRows: Row[] = [
  {
    kind: 'choice',
    label: ['moveType', '调拨类型'],
    field: 'moveTypeId',
    choices: moveTypes,
    isShown: ({ moveTypeId }) => !!moveTypeId,
    isLocked: () => true,
  },
  text('receiverName', ['receiverName', '收货人']),
  text('receiverPhone', ['receiverPhone', '收货电话'], { type: 'tel' }),
  { kind: 'area', label: ['area', '所在地区'], field: 'adAreaLevel1' },
  text('completeAddress', ['completeAddress', '收货地址'], { long: true }),
  text('outPicker', ['outPicker', '拣货人']),
  text('outInspector', ['outInspector', '验货人']),
  text('outChecker', ['outChecker', '复核人']),
  text('manualCode', ['ManualCode', '手工单号']),
  text('expressRemark', ['expressRemark', '快递备注']),
  text('remark', ['remark', '备注'], { long: true }),
  text('freight', ['freight', '运费'], { number: { decimalLen: 2, min: 0 } }),
  day('outdate', ['InvOutDate', '调出日期']),
  day('indate', ['InvInDate', '调入日期']),
]

/** All of a transfer's header, as a copy that takes effect once it is confirmed. */
export function useMore() {
  const scope = useScope()
  // `get` and not `take`: after a reload the page shows the same again.
  const pageInput = setInventoryPageStorage.get()
  const parameters = reactive({ ...transferOut.parameters.own, ...pageInput?.defaParams.systemParams })
  const picked = choiceRows<TransferHeader, Picked>(() => choices, pickedFields)
  const { form, confirm } = useRecordCopy({
    record: pageInput?.data ?? transferOut.newHeader(),
    rows: [...picked, ...otherRows],
    isEditable: !!pageInput?.isModifiable,
    answer: (changes) => setInventoryPageBack.set(changes),
  })
  const choices = useTransferHeader(headerFormOf(form), {
    parameters: () => parameters,
    scope,
    locks: moreLocks,
    ouChanged: () => {},
  })

  async function open() {
    if (!scope.isStore && !scope.isCustomer) return
    const isCustomers = scope.isCustomer || scope.shop?.shopWorkPropertyid === 1
    try {
      const { KC0022, KC0025 = '0' } = await GET_SYSTEM_PARAM({ ouId: scope.ouId })
      Object.assign(parameters, { KC0025 }, isCustomers && KC0022 && { KC0022 })
      if (!scope.shop || form.record.id) return
      for (const [side, { stock }] of Object.entries(ownSides({ ...parameters, KC0072: '0' }, scope, []))) {
        if (stock) patch(form.record, { [`${side}StockId`]: stock.id, [`${side}StockName`]: stock.name })
      }
    } catch (error) {
      showError(error)
    }
  }
  void open()

  return { form, confirm }
}
