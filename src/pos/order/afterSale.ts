import { shallowRef } from 'vue'
import { toast } from '@/platform'
import { takeUpReceipt } from '@/print'
import { leaveOpenPayments } from '../gateway/latePayments'
import { changeAmount, checkout, payable } from '../money/checkout'
import { settleShoppingGold } from '../money/shoppingCredit'
import { writeOffBenefits } from '../members/writeOff'
import { fetchQuestCacheOrderCount } from '../holds/holds'
import { onDisk } from '../sale/onDisk'
import { clearSale } from '../sale/openSale'
import type { CartLine } from '../sale/sale'
import { AddLogInfo } from './addLogInfo'
import { printOrder } from './paper'

/** What the cashier still sees of the last customer. */
export interface LastSale {
  id: number
  billCode: string
  payamount: number | string
  change: number
  /** What somebody must look after: money that may have come or gone. */
  lookAfter?: string
  /** What didn't go right behind the order. It needs no answer before the next customer. */
  trouble?: string
}
export const lastSale = shallowRef<LastSale>()

async function print(sale: LastSale, sold?: CartLine[]) {
  const tell = (trouble?: string) => void (lastSale.value?.id === sale.id && (lastSale.value = { ...sale, trouble }))
  try {
    await printOrder(sale.id, !!sold, sold)
    tell()
  } catch (error) {
    tell((error as Error).message || '小票没有打印')
  }
}

/** Ends a sale whose order was made. Nothing that follows can undo it or holds up the next one. */
export function returnPOS(lookAfter?: string) {
  const { sent, id } = checkout.order!
  const { billCode, detailList } = sent.sdPosOrderInputDto
  writeOffBenefits(sent)
  AddLogInfo(billCode)
  const sale = { id: id!, billCode, payamount: payable(), change: changeAmount(), lookAfter }
  leaveOpenPayments()
  clearSale({ codeWasUsed: true })
  lastSale.value = sale
  // Credit is an amount, and could be taken twice: as long as the sale is on the disk, a restart ends it once more.
  void onDisk().then(() => settleShoppingGold(sent))
  void print(sale, detailList)
  void fetchQuestCacheOrderCount().catch(() => {})
}

/** Prints the receipt once more, or at last. */
export function printAgain() {
  if (takeUpReceipt(lastSale.value!.billCode)) return toast('小票正在打印')
  return print(lastSale.value!)
}
