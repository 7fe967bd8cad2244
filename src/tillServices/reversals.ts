import { shallowRef } from 'vue'
import { useTexts, type Translate } from '@/api'
import { openTries, useAttempt } from '@/changes'
import { methods } from '@/pos/payment'
import { findRecords, type RechargeRecord } from './topUpRecords'

/** A top-up that was taken back: its customer gets the money over the counter. */
export interface Reversed {
  record: RechargeRecord
  /** The user who took it back, where no answer came: a colleague may have been asked meanwhile, and have paid already. */
  by?: string
}

const family = 'reversal:'
const recordOf = async (billNo: string) =>
  (await findRecords({ BillNo: billNo }, { quiet: true })).items.find((one) => one.billNo === billNo)

/** Takes back a top-up by its number. */
export const reversalOf = (billNo: string, t: Translate = useTexts('appMemberrecharge')) =>
  useAttempt<string, Reversed>({
    name: family + billNo,
    outlivesSignIn: true,
    async find() {
      const record = await recordOf(billNo)
      if (!record) return 'open'
      if (!record.refBillNo) return 'missing'
      return { result: { record, by: (await recordOf(record.refBillNo))?.createBy } }
    },
    t,
    texts: {
      doing: ['reversing', '正在红冲'],
      open: ['reversalUnknown', '没有收到红冲结果，请刷新后再看'],
    },
  })

/** The top-ups that the till has found to be taken back, until somebody has paid the customer. */
export const reversed = shallowRef<Reversed[]>([])

/** The customer has the money, or somebody has read who gets it. */
export function forgetReversal(billNo: string) {
  reversalOf(billNo).forget()
  reversed.value = reversed.value.filter(({ record }) => record.billNo !== billNo)
}

/** Looks how those ended that nobody has answered. */
export async function lookForReversals() {
  const found = await Promise.all(
    openTries(family).map(async (name) => {
      const billNo = name.slice(family.length)
      const reversal = reversalOf(billNo)
      const outcome = await reversal.look()
      if (outcome === 'missing') reversal.forget()
      if (typeof outcome === 'object') return [outcome.result]
      // Without a network, what was known before is still true.
      return reversed.value.filter(({ record }) => record.billNo === billNo)
    }),
  )
  // Somebody may have paid while it was looked for: nobody is to pay once more.
  const unpaid = openTries(family)
  reversed.value = found.flat().filter(({ record }) => unpaid.includes(family + record.billNo))
}

/** The ways in which the customer has paid a top-up, with the amounts that go back. */
export const moneyOf = (record: RechargeRecord) =>
  methods()
    .filter(({ id }) => Number(record[id]))
    .map(({ id, paymentName }) => `${paymentName} ${String(record[id])}`)
    .join('，') || String(Number(record.rechargeAmount))
