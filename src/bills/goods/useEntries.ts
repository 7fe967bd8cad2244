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

/** The bill whose entry page is open: the one that was shown last. Other open bills below it ignore the events. */
let owner: symbol | undefined

/** What the entry pages need of a bill. */
type TakesGoods = Pick<Bill, 't' | 'id' | 'draft' | 'isModify' | 'isReady'> & { kind: { pageKey: string } }

type Save = (() => unknown) | false
/**
 * Turns the goods into changes of the bill, and returns the function that saves them, or false if there is nothing to
 * save. Taps are blocked meanwhile, or the entry page would hand over its goods twice. The save shows its own progress,
 * since pages may open above it.
 */
type Take<A> = (answer: A) => Save | Promise<Save>

interface Handlers {
  /** For pages where goods may come in before the bill can take them. */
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
 * The pages on which goods are entered for a bill. An open page hands over its goods by event. Otherwise they wait in
 * storage until the bill is shown again.
 */
export function useEntries(bill: TakesGoods, handlers: Handlers) {
  const { t } = bill
  const { isReady = bill.isReady, scanValidater, getProductLines, getDtlQty } = handlers
  const { onShow, openWith, isShown } = usePage()
  const withSave =
    <A>(take: Take<A> = () => false) =>
    async (answer: A) => {
      try {
        const save = await withLoading(t('loading', '加载中'), async () => {
          // After a reload, the entry page may be open although its bill isn't loaded. The goods stay on that page as
          // long as it is open.
          while (!(await isReady())) if (!isShown.value || !(await wantsAnotherTry(t))) return false
          return take(answer)
        })
        if (save) await save()
      } catch (error) {
        showError(error)
      }
    }
  /** Hands the last goods to the bill once more; scanned ones without these codes. */
  let repeat = (_codes: Set<string>) => {}
  const specConfirm = withSave((answer: AddGoodsAnswer) => {
    repeat = () => void specConfirm(answer)
    return handlers.specConfirm?.(answer) ?? false
  })
  const fastConfirm = withSave((rows: ScanRow[]) => {
    repeat = (codes) => void fastConfirm(withoutCodes(rows, codes))
    return handlers.fastConfirm?.(rows) ?? false
  })
  const rfidConfirm = withSave(handlers.rfidConfirm)
  const batchConfirm = withSave(handlers.batchConfirm)
  const me = Symbol('bill')
  const claim = () => (owner = me)
  const ifOwner =
    <A extends unknown[]>(handle: (...args: A) => unknown) =>
    (...args: A) =>
      void (owner === me && handle(...args))

  claim()
  // A bill that has just been opened hasn't opened any entry page, so stored answers were meant for another bill.
  if (isShown.value) for (const answer of [specResult, fastResult, selectBatchResult, rfidResult]) answer.remove()
  onShow(() => {
    claim()
    specResult.take(specConfirm)
    fastResult.take(fastConfirm)
    selectBatchResult.take(batchConfirm)
    rfidResult.take(rfidConfirm)
  })
  events.on('specSave', ifOwner(specConfirm))
  events.on('fastSave', ifOwner(fastConfirm))
  events.on(
    'withoutCodes',
    ifOwner((codes) => repeat(new Set(codes))),
  )
  events.on('rfidSave', ifOwner(rfidConfirm))
  events.on(
    'scanValidate',
    ifOwner(async (question, answer) => {
      const refusal = { isSuccess: false, failedMsg: t('billNotThere', '单据没有载入，请再扫一次') }
      answer((await isReady()) ? await scanValidater?.(question) : refusal)
    }),
  )
  events.on(
    'getProductLines',
    ifOwner((productCode, answer) => answer(getProductLines?.(productCode))),
  )
  events.on(
    'getDtlQty',
    ifOwner(async (row, answer) => {
      const qty = await getDtlQty?.(row)
      if (qty !== undefined) answer(qty)
    }),
  )

  /** Entries on that page belong to this bill only. A new bill is kept from here on, or the goods would be lost. */
  function withBillKey<Q>(question: Q) {
    if (!bill.id) bill.isModify = true
    return { ...question, cachedDataKey: cachedDataKey(bill) }
  }

  return {
    openAddDetail: (goods: AddGoodsQuestion) => openWith(specConfig, withBillKey(goods), '/pages/inv/addDtl/addDtl'),
    openScanPage(goods: ScanPageQuestion) {
      // The scan page offers the scans that are stored under the bill's current name.
      gatherScans(bill)
      return openWith(
        fastConfig,
        withBillKey(goods),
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
