import { events } from '@/platform'
import type { ScanQuestion, ScanVerdict } from '@/bills/questions'
import { rowOf, type Line } from './lines'
import type { Preferences } from './preferences'
import { Refusal } from './refusal'
import type { ScanRequest } from './request'
import type { Sheet } from './useSheet'

/** The longest wait for the bill (ms), longer than it needs to ask its server. Then the next codes must go on. */
const patience = 20_000

const noAnswer = () => new Refusal('billSilent', '单据没有回应，请返回单据后重试')

/** The questions that only the bill that opened this page can answer. */
export function useOpener({ isScanValite, qtyKey }: ScanRequest, preferences: Preferences, { lines }: Sheet) {
  async function ask(question: ScanQuestion): Promise<ScanVerdict> {
    let timer: ReturnType<typeof setTimeout> | undefined
    const late = new Promise<never>((_, reject) => (timer = setTimeout(() => reject(noAnswer()), patience)))
    const answer = events.ask('scanValidate', question).catch(() => Promise.reject(noAnswer()))
    try {
      return (await Promise.race([answer, late])) ?? {}
    } finally {
      clearTimeout(timer)
    }
  }

  /** The pieces that the bill has saved, by SKU and batch. Undefined if the bill gives no number. */
  const savedQtyByBatch = new Map<string, Promise<number | undefined>>()

  return {
    /** Fails if the bill doesn't accept this quantity. If 在线扫描 is off, this is only checked with `always`. */
    async mayTake(question: ScanQuestion, always = false): Promise<ScanVerdict> {
      if (!isScanValite || (!preferences.isOnline && !always)) return {}
      const verdict = await ask(question)
      if (verdict.isSuccess === false)
        throw verdict.failedMsg
          ? new Refusal('', verdict.failedMsg)
          : new Refusal('notForThisBill', '本单不能录入此商品')
      return verdict
    },

    /** Adds to a line what the bill has saved of it. The bill is asked once for each SKU and batch. */
    async learnDtlQty(line: Line) {
      const nameOf = ({ skuId, batchNo }: Line) => `${skuId}/${batchNo}`
      const name = nameOf(line)
      if (!savedQtyByBatch.has(name))
        savedQtyByBatch.set(
          name,
          events.ask('getDtlQty', rowOf(line, qtyKey)).catch(() => void savedQtyByBatch.delete(name)),
        )
      const dtlQty = await savedQtyByBatch.get(name)
      // Not a change of the count: nothing is written.
      if (dtlQty !== undefined)
        lines.value = lines.value.map((other) => (nameOf(other) === name ? { ...other, dtlQty } : other))
    },
  }
}

export type Opener = ReturnType<typeof useOpener>
