import { showError } from '@/api'
import { differences, useSeen, type Fact } from '@/changes'
import { FLOAT_CALC } from '@/common'
import { requireRecord } from '@/components'
import { withLoading } from '@/platform'
import type { Bill, BillHeader } from '../kind'
import type { BillLine, LineChanges } from '../../lines/line'
import { mostLines } from '../../lines/moreLines'
import { unwatched } from '../../lines/unwatched'
import { factsOfBill, factsOfLines, isOfLine, isOfSku, lineKey, piecesOfSku, type Shown } from './billFacts'

/**
 * Tracks what the user has read of a bill: its header, the loaded lines and their sum. A step that concerns the whole
 * bill is based on that.
 */
export function useSeenBill<H extends BillHeader>(bill: Bill<H>) {
  const { kind, t } = bill
  const seen = useSeen((facts: Fact[]) => facts)
  /** The user has confirmed a step, so its effects on the bill count as read. */
  let isStepTaken = false
  const factsNow = ({ header, lines, totalQty }: Shown<H> = bill) =>
    factsOfBill(kind, { header, lines: unwatched(lines), totalQty }, t)
  const isWhole = () => bill.lines.length >= bill.totalCount

  /** The bill as it is now, with as many lines as have been read. */
  async function fetchNow(): Promise<Fact[]> {
    const readLineKeys = new Set(
      seen
        .facts()
        .filter(isOfLine)
        .map(({ key }) => key),
    )
    const [header, firstPage] = await Promise.all([kind.fetchHeader(bill.id), kind.fetchLines(bill.id, 0)])
    const lines = [...firstPage.items]
    const isMissing = () => {
      const there = new Set(lines.map(lineKey))
      return isWhole() || [...readLineKeys].some((key) => !there.has(key.replace(/ amount$/, '')))
    }
    while (lines.length < firstPage.totalCount && isMissing()) {
      // Hundreds of lines come at once, not page by page.
      const take = isWhole() || readLineKeys.size > 200 ? mostLines : undefined
      const { items } = await kind.fetchLines(bill.id, lines.length, take)
      if (!items.length) break
      lines.push(...items)
    }
    const facts = factsOfBill(kind, { header: requireRecord(header), lines, totalQty: firstPage.totalQty }, t)
    // Of a long bill's lines, only those that the user has scrolled to count as read.
    return isWhole() ? facts : facts.filter((fact) => !isOfLine(fact) || readLineKeys.has(fact.key))
  }

  /** Articles that were added without a batch, and whose pieces the service has divided among batches. */
  function spreadOver(add: BillLine[], before: Fact[], now: Fact[]) {
    const qtyBySku = new Map<number, number>()
    for (const { skuId, batchNo, [kind.qtyKey]: qty } of add)
      if (!batchNo) qtyBySku.set(skuId, FLOAT_CALC.add(qtyBySku.get(skuId) ?? 0, Number(qty || 0)))
    return [...qtyBySku].flatMap(([skuId, qty]) =>
      FLOAT_CALC.subtract(piecesOfSku(now, skuId), piecesOfSku(before, skuId)) === qty ? [skuId] : [],
    )
  }

  function show(shown?: Shown<H>) {
    seen.show(factsNow(shown))
    isStepTaken = false
  }

  /** Whether a step may be taken with the bill as it is now: what its user hasn't read is shown first. */
  async function accepts(step: string): Promise<boolean> {
    try {
      const now = await withLoading(t('loading', '加载中'), fetchNow)
      const isChanged = differences(seen.facts(), now).length > 0
      const isMeant = await seen.accepts(now, step, t)
      if (isChanged && !(await bill.loadData())) return false
      // A colleague may have changed the bill again while the dialog was open.
      if (isChanged && isMeant) return accepts(step)
      isStepTaken ||= isMeant
      return isMeant
    } catch (error) {
      showError(error)
      // A colleague may have deleted the bill.
      if (!(await bill.loadData())) bill.failed = true
      return false
    }
  }

  return {
    /** Called when the page shows the bill. */
    show,
    /** Called when the page shows more lines. */
    showMore(lines: BillLine[]) {
      // An article may stand in several lines, and was perhaps read before the bill was loaded anew.
      const keys = new Set(lines.map(lineKey))
      const loaded = unwatched(bill.lines).filter((line) => keys.has(lineKey(line)))
      const now = factsOfLines(kind, loaded, t)
      const isNamed = new Set(now.map(({ key }) => key))
      seen.show([...seen.facts().filter(({ key }) => !isNamed.has(key)), ...now])
    },
    /** The bill was loaded again. After a step of this user it counts as read; else the changes are still to be shown. */
    reloaded() {
      if (isStepTaken) show()
    },

    /**
     * Called before a save: typed changes count as read too. Returns what to do once the bill has been reloaded.
     * Without `changes`, all goods that are new on the bill then count as added by this user.
     */
    saving(changes: LineChanges | undefined, isHeaders = bill.isModify) {
      const { add = [], upd = [], del = [] } = changes ?? {}
      const changedLines = [...add, ...upd, ...del, ...bill.lines.filter((line) => line.rowStatus)]
      const touchedKeys = new Set(changedLines.flatMap((line) => [lineKey(line), `${lineKey(line)} amount`]))
      const grown = [...add, ...upd].reduce((sum, line) => FLOAT_CALC.add(sum, Number(line[kind.qtyKey] || 0)), 0)
      const lost = [...upd, ...del].reduce((sum, line) => FLOAT_CALC.add(sum, Number(line.originQty || 0)), 0)
      const knownTotal = FLOAT_CALC.subtract(FLOAT_CALC.add(bill.savedQty || 0, grown), lost)
      return () => {
        const seenByKey = new Map(seen.facts().map((fact) => [fact.key, fact]))
        const currentFacts = factsNow()
        const fresh = changes
          ? []
          : currentFacts.filter((fact) => isOfLine(fact) && !fact.isWordless && !seenByKey.has(fact.key))
        const expectedTotal = String(fresh.reduce((sum, { text }) => FLOAT_CALC.add(sum, Number(text)), knownTotal))
        const spread = spreadOver(add, seen.facts(), currentFacts)
        const isOwn = (fact: Fact) =>
          touchedKeys.has(fact.key) ||
          spread.some((skuId) => isOfSku(fact, skuId)) ||
          !seenByKey.has(fact.key) ||
          // A new discount or date reaches all lines and may bring more with it.
          (isHeaders && (fact.isWordless || !isOfLine(fact))) ||
          (fact.key === 'totalQty' && fact.text === expectedTotal)
        seen.show(currentFacts.map((fact) => (isOwn(fact) ? fact : seenByKey.get(fact.key)!)))
      }
    },

    /** The changes by colleagues on a bill that has just been loaded anew. They count as read from then on. */
    news() {
      const [readFacts, currentFacts] = [seen.facts(), factsNow()]
      seen.show(currentFacts)
      if (isWhole()) return differences(readFacts, currentFacts)
      const readKeys = new Set(readFacts.map(({ key }) => key))
      const currentKeys = new Set(currentFacts.map(({ key }) => key))
      // Lines that were read behind the last loaded one are still to load, and aren't deleted.
      const lastLoaded = readFacts.findLastIndex((fact) => isOfLine(fact) && currentKeys.has(fact.key))
      return differences(
        readFacts.filter((fact, index) => index <= lastLoaded || !isOfLine(fact)),
        currentFacts.filter(({ key }) => readKeys.has(key)),
      )
    },

    accepts,
  }
}
