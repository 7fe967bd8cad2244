import { computed, shallowRef, watch } from 'vue'
import { reasonOf } from '@/api'
import { serverTime } from '@/common'
import { toast } from '@/platform'
import { dropOldPapers, retryReceipt } from '@/print'
import { state } from '@/store'
import { useTillTexts } from '../counter/texts'
import { storedForShop } from '../sale/storedForShop'
import { onDisk } from '../sale/onDisk'
import { cart, till } from '../sale/sale'
import { findOrder } from './orderInquiry'
import { madeBefore, printOrder, printPapers, type MadeLine } from './paper'
import type { SalesOrder } from './salesOrder'

/** What the cashier still sees of the last customer. */
export interface LastSale {
  /** Missing if the back end hasn't returned it. */
  id?: number
  billCode: string
  payamount: number | string
  /** The money refunded to the customer of a return, and the part of it that no wallet has confirmed. */
  refund?: { amount: number; open: number }
  change: number
  /** What the cashier still has to check or do about money, benefits or an invoice, as a message. */
  lookAfter?: string
  /** What went wrong after the order was made. It needs no answer before the next customer. */
  trouble?: string
}

/** A sale as the device keeps it: until the next customer's first code, and until its papers are in the print queue. */
interface SoldSale extends LastSale {
  soldAt: number
  counterId?: number
  /** Set until the papers are in the print queue: the pieces that the kitchen has made before. */
  owes?: MadeLine[]
  isOver?: boolean
}

const storageOfShop = () => storedForShop<SoldSale>('lastSales:')
/** Where the open till keeps its sales. Another user may have signed in before their papers are printed. */
let storedSales: ReturnType<typeof storageOfShop> | undefined
const sales = shallowRef<SoldSale[]>([])
function keep(now: SoldSale[]) {
  sales.value = now.filter(({ isOver, owes }) => !isOver || owes)
  storedSales ??= storageOfShop()
  storedSales.set(sales.value.length ? sales.value : undefined)
}
const change = (billCode: string, more: Partial<SoldSale>) =>
  keep(sales.value.map((one) => (one.billCode === billCode ? { ...one, ...more } : one)))

export const lastSale = computed<LastSale | undefined>(() => sales.value.find(({ isOver }) => !isOver))
/** A sale whose papers are still owed, though the next customer is here. */
export const saleWithoutPapers = computed<LastSale | undefined>(() =>
  sales.value.find(({ isOver, trouble }) => isOver && trouble),
)

/** Call it when the next customer's first code has come in. */
export const endLastSale = () => lastSale.value && keep(sales.value.map((one) => ({ ...one, isOver: true })))

/** Notes what a finished sale owes on paper. Call it before the sale is cleared, and `printOwed` after that. */
export const noteSold = (sale: LastSale, { detailList }: SalesOrder['sdPosOrderInputDto']) =>
  keep([
    ...sales.value.filter(({ billCode }) => billCode !== sale.billCode).map((one) => ({ ...one, isOver: true })),
    { ...sale, soldAt: serverTime().getTime(), counterId: till().counterId, owes: madeBefore(detailList) },
  ])

/** Adds a problem that came up after a sale, and that somebody has to solve. */
export function noteSaleProblem(billCode: string, text: string) {
  const lookAfter = sales.value.find((one) => one.billCode === billCode)?.lookAfter
  change(billCode, { lookAfter: [lookAfter, text].filter(Boolean).join(' ') })
  // The next customer is here, and that sale may not be shown any more.
  if (lastSale.value?.billCode !== billCode) toast(text)
}

/** Notes at once that the papers are in the print queue: a killed till would print them a second time. */
function crossOut(billCode: string) {
  change(billCode, { owes: undefined })
  void onDisk()
}

const printing = new Map<string, Promise<unknown>>()
/** Prints what a sale owes, or its receipt. A second tap waits for the papers of the first. */
function print(sold: SoldSale) {
  const work = printing.get(sold.billCode) ?? printNow(sold).finally(() => printing.delete(sold.billCode))
  printing.set(sold.billCode, work)
  return work
}
async function printNow({ id, billCode, owes }: SoldSale) {
  try {
    const orderId = id || (await findOrder(billCode))?.id
    if (!orderId) throw new Error('')
    if (owes) await printPapers(orderId, owes, () => crossOut(billCode))
    else await printOrder(orderId)
    change(billCode, { trouble: undefined })
    return true
  } catch (error) {
    const why = reasonOf(error) || useTillTexts()('receiptNotPrinted', '小票没有打印')
    const saleNow = sales.value.find((one) => one.billCode === billCode)
    // Trying again won't help, and nothing else shows the error any more.
    if (!saleNow) return void toast(why)
    change(billCode, {
      trouble: saleNow.owes ? useTillTexts()('papersAreOwed', '单据还没有打印，稍后自动再试：{0}', why) : why,
    })
  }
}

/** Papers older than this are dropped: nobody waits for yesterday's drinks. */
const aDay = 86_400_000
const isYoung = ({ soldAt }: SoldSale) => serverTime().getTime() - soldAt < aDay

/** Hands all papers that are owed to the print queue, which keeps them itself. */
export function printOwed() {
  // A till may stay open for days.
  dropOldPapers()
  const owing = sales.value.filter(({ owes }) => owes)
  for (const { billCode } of owing.filter((one) => !isYoung(one)))
    change(billCode, { owes: undefined, trouble: undefined })
  return Promise.all(owing.filter(isYoung).map(print))
}

/**
 * Prints a sale's receipt once more. Papers that it still owes are printed first, and the receipt with them if the till
 * prints it automatically.
 */
export async function printAgain({ billCode }: LastSale) {
  const t = useTillTexts()
  const findSale = () => sales.value.find((one) => one.billCode === billCode)
  const hasPrintedPapers = findSale()?.owes && (await print(findSale()!))
  if (findSale()?.owes) return
  if (retryReceipt(billCode)) return toast(t('receiptIsPrinting', '小票正在打印'))
  const sold = findSale()
  const hasReceipt = hasPrintedPapers && state.getInfo?.printTicketEnabled
  if (sold && (hasReceipt || (await print(sold)))) toast(t('printedAgain', '已补打'))
}

const pause = 15_000

/**
 * Prints owed papers for as long as a till is open, also those from before the app ended. The last sale is over with the next
 * customer's goods.
 */
export function followPapers() {
  storedSales = storageOfShop()
  const { counterId: openCounterId } = till()
  const young = (storedSales.get() ?? []).filter(isYoung)
  // Of a sale at another counter only the papers matter here.
  keep(young.map((one) => ({ ...one, isOver: one.isOver || (one.counterId ?? openCounterId) !== openCounterId })))
  void printOwed()
  const timer = setInterval(() => void printOwed(), pause)
  // Watches the cart, because goods also come from hold or a return.
  const stop = watch(
    () => cart().length > 0,
    (isNext) => void (isNext && endLastSale()),
  )
  return () => {
    clearInterval(timer)
    stop()
  }
}
