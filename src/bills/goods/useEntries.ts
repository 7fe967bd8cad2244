import type { Translate } from '@/api'
import { device, dialogs, events, usePage } from '@/platform'
import { hasRfid, type RfidConfig, type RfidRow } from '@/scan'
import type { BatchAnswer, FastConfig, ScanQuestion, ScanRow, ScanVerdict, SpecAnswer, SpecConfig, SpecLine } from '../answers'

/** The bill whose entry page is open: the one that was seen last. Others stay silent, however many are open below. */
let owner: symbol | undefined

const none = () => {}

interface Handlers {
  specConfirm?: (answer: SpecAnswer) => unknown
  fastConfirm?: (rows: ScanRow[]) => unknown
  rfidConfirm?: (rows: RfidRow[]) => unknown
  batchConfirm?: (answer: BatchAnswer) => unknown
  /** May the scan page take this quantity? */
  scanValidater?: (question: ScanQuestion) => ScanVerdict | undefined | Promise<ScanVerdict | undefined>
  /** The bill's lines of a product, for the sizes on the add-detail page. Without it, whatever is entered there is new. */
  getProductLines?: (productCode: string) => Promise<SpecLine[]>
  /** What the bill has saved of this row's SKU; nothing when it has none. */
  getDtlQty?: (row: ScanRow) => Promise<number | undefined>
}

/**
 * The pages that bring goods to a bill, and what they hand back: while they are open by event, or in storage when the
 * bill is seen again.
 */
export function useEntries(t: Translate, handlers: Handlers) {
  const { specConfirm = none, fastConfirm = none, rfidConfirm = none, batchConfirm = none, scanValidater, getProductLines, getDtlQty } = handlers
  const { onShow, openWith, takeAnswers } = usePage()
  const me = Symbol('bill')
  const claim = () => (owner = me)
  const mine =
    <A extends unknown[]>(handle: (...args: A) => unknown) =>
    (...args: A) =>
      void (owner === me && handle(...args))

  claim()
  onShow(() => {
    claim()
    takeAnswers({ specResult: specConfirm, fastResult: fastConfirm, selectBatchResult: batchConfirm, rfidResult: rfidConfirm })
  })
  events.on('specSave', mine(specConfirm))
  events.on('fastSave', mine(fastConfirm))
  events.on('rfidSave', mine(rfidConfirm))
  events.on('scanValidate', mine(async (question, answer) => answer(await scanValidater?.(question))))
  events.on('getProductLines', mine((productCode, answer) => answer(getProductLines?.(productCode))))
  events.on('getDtlQty', mine(async (row, answer) => {
    const qty = await getDtlQty?.(row)
    if (qty !== undefined) answer(qty)
  }))

  return {
    openAddDetail: (specConfig: SpecConfig) => openWith({ specConfig }, '/pages/inv/addDtl/addDtl'),
    openScanPage: (fastConfig: FastConfig) =>
      openWith({ fastConfig }, device.platform === 'ios' ? '/pages/inv/scan/scan' : '/pages/inv/offlineScan/offlineScan'),
    openRfidScan: (rfidConfig: RfidConfig) => openWith({ rfidConfig }, '/pages/inv/RFIDPopup/scanBtnRfid'),

    /** Whether the device reads RFID; the user has been told if not. */
    async mayReadRfid() {
      if (hasRfid()) return true
      await dialogs.alert({ title: t('Tips', '提示'), content: t('RFIDTips', '本设备不支持 RFID 扫描！') })
      return false
    },
  }
}
