import { ref, shallowReactive, shallowRef } from 'vue'
import type { CountedLine, ScanLine } from './kind'
import { countIn, type Part, type partsOf } from './lines'

/** The counts of a bill, as its pages show them: each line has a part for every batch. */
export function createTally() {
  /** The lines of the bill, and counted ones that the bill has lost since. */
  const lines = shallowRef<ScanLine[]>([])
  const partsByKey = shallowReactive(new Map<string, Part[]>())
  const counted = ref(0)
  let hasChanged = false

  const partsOfLine = ({ key }: Pick<ScanLine, 'key'>) => partsByKey.get(key) ?? []
  /** Pages ask for each of thousands of lines, most of which have no count yet. */
  const countOf = ({ key }: ScanLine) => {
    const lineParts = partsByKey.get(key)
    return lineParts ? countIn(lineParts) : 0
  }

  return {
    lines,
    counted,
    of: partsOfLine,
    countOf,
    hasCodes: () => [...partsByKey.values()].some((lineParts) => lineParts.some(({ codes }) => codes.length)),

    /** Shows all counts of the bill, as the device has them. */
    show(billLines: ScanLine[], storedCounts: ReturnType<typeof partsOf>) {
      partsByKey.clear()
      for (const [key, lineParts] of storedCounts.parts) partsByKey.set(key, lineParts)
      lines.value = storedCounts.strays.length ? [...billLines, ...storedCounts.strays] : billLines
      // Most lines of a long bill have no count yet.
      counted.value = [...storedCounts.parts.values()].reduce((sum, lineParts) => sum + countIn(lineParts), 0)
    },
    /** Replaces the parts of one line. */
    change(line: ScanLine, newParts: Part[]) {
      hasChanged = true
      counted.value += countIn(newParts) - countOf(line)
      partsByKey.set(line.key, newParts)
    },
    clear(billLines: ScanLine[]) {
      hasChanged = true
      partsByKey.clear()
      lines.value = billLines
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
        partsOfLine(line).map(({ batchNo, count, codes }) => ({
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
