import { isOpen } from '@/changes'
import { withLoading } from '@/platform'
import { kept } from '@/store'
import { askWhetherSaved } from './askWhetherSaved'
import { fateOf, goodsOf, isAsSent } from './fate'
import type { UnansweredSave } from './keys'
import type { Bill, BillHeader } from './kind'
import type { BillLine, LineChanges } from './line'

/** These lines and as many more as it takes to know of these goods, however long the bill is. */
export async function withGoods<H extends BillHeader>(
  { id, kind }: Bill<H>,
  lines: BillLine[],
  skuIds: number[],
  totalCount: number,
) {
  const known = [...lines]
  const isMissing = (skuId: number) => !known.some((line) => line.skuId === skuId)
  while (known.length < totalCount && skuIds.some(isMissing)) {
    const { items } = await kind.fetchLines(id, known.length)
    if (!items.length) break
    known.push(...items.map((line) => ({ ...line, originQty: Number(line[kind.qtyKey] ?? 0) })))
  }
  return known
}

/**
 * What a refusal was about: the copy of a save that was done, a colleague who was faster, or has sent, audited or deleted
 * the bill, or the changes themselves. It is "open" while only the user could tell, and hasn't.
 */
export async function lookInto<H extends BillHeader>(
  bill: Bill<H>,
  changes: LineChanges,
  before: Pick<UnansweredSave, 'had' | 'hadCodes'>,
): Promise<'saved' | 'open' | 'colleague' | 'closed' | 'gone' | 'refused'> {
  const { id, kind, t } = bill
  if (!id) return 'refused'
  try {
    const [header, lines, totalQty] = await withLoading(t('isSaving', '保存中'), async () => {
      const [now, first] = await Promise.all([kind.fetchHeader(id), kind.fetchLines(id, 0)])
      const found = await withGoods(bill, first.items, goodsOf(changes, kind.qtyKey), first.totalCount)
      return [now, found, first.totalQty] as const
    })
    const { fate, growth } = fateOf({ changes, ...before }, { lines, totalQty }, kind)
    // Another device may work under the same name.
    const isOwn = !header.modifiedBy || header.modifiedBy === kept.userName.get()
    const found = isOwn && fate === 'unclear' && isAsSent(growth) ? await askWhetherSaved(bill, changes, growth) : fate
    if (found === 'open' || (isOwn && found === 'saved')) return found
    const status = Number(kind.statusOf(header))
    if (status !== Number(bill.status) && ![0, 3].includes(status)) return 'closed'
    return header.modifiedTime === bill.header.modifiedTime ? 'refused' : 'colleague'
  } catch (error) {
    console.error(error)
    return isOpen(error) ? 'refused' : 'gone'
  }
}

/** Whether a colleague has changed the bill since it was loaded, where its service doesn't watch over its lines. */
export const isOld = async <H extends BillHeader>(bill: Bill<H>, { upd, way }: LineChanges) =>
  !!bill.id &&
  !!bill.kind.hasLooseLines &&
  (!!upd?.length || way === 'grid') &&
  (await bill.kind.fetchHeader(bill.id)).modifiedTime !== bill.header.modifiedTime
