import { showError } from '@/api'
import { device, dialogs, events, usePage, withLoading } from '@/platform'
import { hasRfid, rfidConfig, rfidResult, type RfidConfig, type RfidRow } from '@/scan'
import type { Bill } from '../bill/kind'
import { cachedDataKey, fastConfig, fastResult, selectBatchResult, specConfig, specResult } from '../questions/kept'
import type {
  BatchAnswer,
  ScanPageQuestion,
  ScanQuestion,
  ScanRow,
  ScanVerdict,
  AddGoodsAnswer,
  AddGoodsQuestion,
  SpecLine,
} from '../questions/keys'
import { withoutCodes } from './newPieces'
import { gatherScans } from './scanCache'
import { wantsAnotherTry } from './wantsAnotherTry'

/** The bill whose entry page is open: the one that was seen last. Others stay silent, however many are open below. */
let owner: symbol | undefined

/** What the entry pages need of a bill. */
type TakesGoods = Pick<Bill, 't' | 'id' | 'draft' | 'isModify' | 'isReady'> & { kind: { pageKey: string } }

type Save = (() => unknown) | false
/**
 * Asks what the goods become on the bill, and answers how to save that; false where there is nothing to save. Nothing can be
 * tapped while it asks, or the entry page would give its goods twice. The save shows by itself that it is at work, since
 * pages may open above it.
 */
type Take<A> = (answer: A) => Save | Promise<Save>

interface Handlers {
  /** Where goods may come in before the bill can take them. */
  isReady?: () => Promise<boolean>
  specConfirm?: Take<AddGoodsAnswer>
  fastConfirm?: Take<ScanRow[]>
  rfidConfirm?: Take<RfidRow[]>
  batchConfirm?: Take<BatchAnswer>
  /** May the scan page take this quantity? */
  scanValidater?: (question: ScanQuestion) => ScanVerdict | undefined | Promise<ScanVerdict | undefined>
  /** The bill's lines of a product, for the sizes on the add-detail page. Without it, whatever is entered there is new. */
  getProductLines?: (productCode: string) => Promise<SpecLine[]>
  /** The pieces of this row's SKU that the bill has saved; nothing when it has none. */
  getDtlQty?: (row: ScanRow) => Promise<number | undefined>
}

/**
 * The pages that bring goods to a bill, and what they hand back: while they are open by event, or in storage when the
 * bill is seen again.
 */
export function useEntries(bill: TakesGoods, handlers: Handlers) {
  const { t } = bill
  const { isReady = bill.isReady, scanValidater, getProductLines, getDtlQty } = handlers
  const { onShow, openWith, shown } = usePage()
  const taking =
    <A>(take: Take<A> = () => false) =>
    async (answer: A) => {
      try {
        const save = await withLoading(t('loading', '加载中'), async () => {
          // After a reload the entry page may be there and its bill not. While their own page is open, the goods stay there.
          while (!(await isReady())) if (!shown.value || !(await wantsAnotherTry(t))) return false
          return take(answer)
        })
        if (save) await save()
      } catch (error) {
        showError(error)
      }
    }
  /** Hands the last goods to the bill once more; scanned ones without these codes. */
  let repeat = (_codes: Set<string>) => {}
  const specConfirm = taking((answer: AddGoodsAnswer) => {
    repeat = () => void specConfirm(answer)
    return handlers.specConfirm?.(answer) ?? false
  })
  const fastConfirm = taking((rows: ScanRow[]) => {
    repeat = (codes) => void fastConfirm(withoutCodes(rows, codes))
    return handlers.fastConfirm?.(rows) ?? false
  })
  const rfidConfirm = taking(handlers.rfidConfirm)
  const batchConfirm = taking(handlers.batchConfirm)
  const me = Symbol('bill')
  const claim = () => (owner = me)
  const mine =
    <A extends unknown[]>(handle: (...args: A) => unknown) =>
    (...args: A) =>
      void (owner === me && handle(...args))

  claim()
  // A bill that has just been opened has asked nobody: what lies there was meant for another.
  if (shown.value) for (const answer of [specResult, fastResult, selectBatchResult, rfidResult]) answer.remove()
  onShow(() => {
    claim()
    specResult.take(specConfirm)
    fastResult.take(fastConfirm)
    selectBatchResult.take(batchConfirm)
    rfidResult.take(rfidConfirm)
  })
  events.on('specSave', mine(specConfirm))
  events.on('fastSave', mine(fastConfirm))
  events.on(
    'withoutCodes',
    mine((codes) => repeat(new Set(codes))),
  )
  events.on('rfidSave', mine(rfidConfirm))
  events.on(
    'scanValidate',
    mine(async (question, answer) => {
      const unknown = { isSuccess: false, failedMsg: t('billNotThere', '单据没有载入，请再扫一次') }
      answer((await isReady()) ? await scanValidater?.(question) : unknown)
    }),
  )
  events.on(
    'getProductLines',
    mine((productCode, answer) => answer(getProductLines?.(productCode))),
  )
  events.on(
    'getDtlQty',
    mine(async (row, answer) => {
      const qty = await getDtlQty?.(row)
      if (qty !== undefined) answer(qty)
    }),
  )

  /** What is entered there belongs to this bill alone. A new one is kept from here on: without it nobody would find the goods again. */
  function named<Q>(question: Q) {
    if (!bill.id) bill.isModify = true
    return { ...question, cachedDataKey: cachedDataKey(bill) }
  }

  return {
    openAddDetail: (goods: AddGoodsQuestion) => openWith(specConfig, named(goods), '/pages/inv/addDtl/addDtl'),
    openScanPage(goods: ScanPageQuestion) {
      // The page offers what it has kept under the bill's present name.
      gatherScans(bill)
      return openWith(
        fastConfig,
        named(goods),
        device.platform === 'ios' ? '/pages/inv/scan/scan' : '/pages/inv/offlineScan/offlineScan',
      )
    },
    openRfidScan: (goods: RfidConfig) => openWith(rfidConfig, goods, '/pages/inv/RFIDPopup/scanBtnRfid'),

    /** Whether the device reads RFID; the user sees a message if not. */
    async mayReadRfid() {
      if (hasRfid()) return true
      await dialogs.alert({ title: t('Tips', '提示'), content: t('RFIDTips', '本设备不支持 RFID 扫描！') })
      return false
    },
  }
}
