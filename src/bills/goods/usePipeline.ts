import { events } from '@/platform'
import { isSound } from '../review/faultOf'
import type { Bill, BillHeader } from '../bill/kind'
import type { BillLine, CodesKey, GoneCode, LineChanges } from '../lines/line'
import { savedCodes } from '../lines/uniqueCodes'

/** Each step answers whether to go on, and shows the user why not. */
export type Step = (changes: LineChanges) => Promise<boolean>

/** The changes that are marked in the loaded lines, with every unique code that goes with them. */
export function pendingChanges(bill: {
  kind?: { codesKey?: CodesKey }
  lines: BillLine[]
  delUniqueIdData: GoneCode[]
}): Required<Pick<LineChanges, 'add' | 'upd' | 'del' | 'uniqueDel'>> {
  const marked = (status: BillLine['rowStatus']) => bill.lines.filter((line) => line.rowStatus === status)
  const del = marked('del')
  const codes = del.filter((line) => line.uniqueMgt).flatMap((line) => savedCodes(line, bill.kind?.codesKey))
  const gone = [...bill.delUniqueIdData, ...codes.map(({ id }) => ({ id }))]
  const uniqueDel = new Map(gone.map((code) => [code.id ?? code.productUniqueCode, code]))
  return { add: marked('add'), upd: marked('upd'), del, uniqueDel: [...uniqueDel.values()] }
}

interface PipelineOptions {
  /** Checks whether the shop may take part in this bill. Called when the user saves, and before an entry page opens. */
  gate?: () => Promise<boolean>
}

/**
 * The way of lines into a bill: each step of the page may stop them, then they are saved. The entry page they came
 * from closes once they are, so that a refusal loses nothing.
 */
export function usePipeline<H extends BillHeader>(
  bill: Bill<H>,
  steps: Step[] = [],
  { gate = async () => true }: PipelineOptions = {},
) {
  async function confirm(changes: LineChanges, endEvent?: 'specSaveEnd' | 'fastSaveEnd') {
    for (const step of steps) if (!(await step(changes))) return false
    const isSaved = await bill.saveData(changes)
    if (isSaved && endEvent) events.emit(endEvent)
    return isSaved
  }

  const handleSave = async () => isSound(bill) && (await gate()) && confirm(pendingChanges(bill))

  return {
    confirm,
    handleSave,
    /**
     * Before an entry page opens, the bill must know who sends to whom, and changes in its lines must be saved, because
     * the lines are reloaded with the new goods. Returns whether the page may open.
     */
    saveFirst: async () =>
      bill.isModifiable && (await (bill.id && !bill.isModified ? gate() : handleSave())) && !bill.failed,
  }
}
