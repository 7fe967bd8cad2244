import { ref, shallowReactive, shallowRef } from 'vue'
import type { CountedLine, ScanLine } from './kind'
import { countIn, type Part, type partsOf } from './lines'

/** The counts of a bill, as its pages show them: each line has a part for every batch. */
export function createTally() {
  /** The lines of the bill, and counted ones that the bill has lost since. */
  const lines = shallowRef<ScanLine[]>([])
  const parts = shallowReactive(new Map<string, Part[]>())
  const counted = ref(0)
  let hasChanged = false

  const of = ({ key }: Pick<ScanLine, 'key'>) => parts.get(key) ?? []
  /** Pages ask for each of thousands of lines, most of which have no count yet. */
  const countOf = ({ key }: ScanLine) => {
    const own = parts.get(key)
    return own ? countIn(own) : 0
  }

  return {
    lines,
    counted,
    of,
    countOf,
    hasCodes: () => [...parts.values()].some((own) => own.some(({ codes }) => codes.length)),

    /** Shows all counts of the bill, as the device has them. */
    show(ofBill: ScanLine[], found: ReturnType<typeof partsOf>) {
      parts.clear()
      for (const [key, own] of found.parts) parts.set(key, own)
      lines.value = found.strays.length ? [...ofBill, ...found.strays] : ofBill
      // Most lines of a long bill have no count yet.
      counted.value = [...found.parts.values()].reduce((sum, own) => sum + countIn(own), 0)
    },
    /** Replaces the parts of one line. */
    change(line: ScanLine, now: Part[]) {
      hasChanged = true
      counted.value += countIn(now) - countOf(line)
      parts.set(line.key, now)
    },
    clear(ofBill: ScanLine[]) {
      hasChanged = true
      parts.clear()
      lines.value = ofBill
      counted.value = 0
    },

    /** Whether anything was counted since the last call. */
    takeChanged() {
      const before = hasChanged
      hasChanged = false
      return before
    },
    countedLines: (): CountedLine[] =>
      lines.value.flatMap((line) =>
        of(line).map(({ batchNo, count, codes }) => ({
          skuId: line.skuId,
          productId: line.productId,
          unitId: line.unitId,
          batchNo,
          qty: count,
          codes: codes.slice(0, count),
        })),
      ),
  }
}
