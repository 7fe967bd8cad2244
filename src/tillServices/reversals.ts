import { shallowRef } from 'vue'
import { useTexts, type Translate } from '@/api'
import { openAttemptNames, useAttempt } from '@/changes'
import { stored } from '@/platform'
import { methods } from '@/pos/payment'
import { findRecords, paymentNumber, type RechargeRecord } from './topUpRecords'

/** A reversed top-up. Its customer gets the money over the counter. */
export interface Reversed {
  record: RechargeRecord
  /**
   * The user who reversed the top-up, if no answer came. Meanwhile a colleague may have been asked for the money, and have
   * paid it already.
   */
  by?: string
}

const family = 'reversal:'
const recordOf = async (billNo: string) =>
  (await findRecords({ BillNo: billNo }, { quiet: true })).items.find((one) => one.billNo === billNo)

/** Reverses the top-up with this number. */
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

/** Kept until the money has gone back, however long that takes. */
const owed = stored<Reversed[]>('reversedTopUps', { in: 'large', until: 'removed' })
/** The reversed top-ups whose customers don't have their money yet. */
export const reversed = shallowRef<Reversed[]>([])
function keep(all: Reversed[]) {
  owed.set(all.length ? all : undefined)
  reversed.value = all
}
const withoutIt = (billNo: string) => (owed.get() ?? []).filter(({ record }) => record.billNo !== billNo)

/** Notes that a customer gets the money for this top-up. The till shows it from now on. */
export const oweMoney = (done: Reversed) => keep([...withoutIt(done.record.billNo), done])

/** The customer has the money. */
export const forgetReversal = (billNo: string) => keep(withoutIt(billNo))

/** Removes the reversed top-up that a wallet has refunded under this number. */
export const forgetRefundedTopUp = (outTradeNo: string) =>
  keep((owed.get() ?? []).filter(({ record }) => paymentNumber(record) !== outTradeNo))

/** Finds out what became of the reversals that got no answer. */
export async function lookForReversals() {
  reversed.value = owed.get() ?? []
  await Promise.all(
    openAttemptNames(family).map(async (name) => {
      const reversal = reversalOf(name.slice(family.length))
      const outcome = await reversal.look()
      // Another check may have found it meanwhile, and the customer may already have the money back.
      if (outcome === 'open' || !openAttemptNames(family).includes(name)) return
      reversal.forget()
      if (outcome !== 'missing') oweMoney(outcome.result)
    }),
  )
}

/** The ways in which the customer has paid a top-up, with the amounts to be refunded. */
export const moneyOf = (record: RechargeRecord) =>
  methods()
    .filter(({ id }) => Number(record[id]))
    .map(({ id, paymentName }) => `${paymentName} ${String(record[id])}`)
    .join('，') || String(Number(record.rechargeAmount))
