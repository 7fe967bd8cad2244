import { ServerError, showError } from '@/api'
import { isOpen, sentencesOf } from '@/changes'
import { dialogs, withLoading, type usePage } from '@/platform'
import { became } from './became'
import { codesBefore, goodsOf, hadBefore } from './fate'
import { cachedDataKey, unsavedScans } from './goods/scanCache'
import { wantsAnotherTry } from './goods/wantsAnotherTry'
import type { UnansweredSave } from './keys'
import type { Bill, BillHeader } from './kind'
import type { LineChanges } from './line'
import { holdGoods } from './lines/holdGoods'
import { openSave } from './openSave'
import type { readBill } from './readBill'
import { isOld, lookInto, withGoods } from './refusal'
import { reloadChanged } from './reloadChanged'
import type { typedOnBill } from './typedOnBill'

/** At most goods that come on top of what a bill has, whatever that is. On a grid one types what it shall have of them: a colleague may have typed the same. */
const isAddition = (
  { add = [], upd, del, uniqueDel, way }: LineChanges,
  { lines, totalCount }: Pick<Bill, 'lines' | 'totalCount'>,
) =>
  ![upd, del, uniqueDel].some((rows) => rows?.length) &&
  (way !== 'grid' ||
    (lines.length >= totalCount && !add.some(({ skuId }) => lines.some((line) => line.skuId === skuId))))

/** How often goods are put on top of a colleague's changes before the user hears of it. */
const tries = 3

/**
 * Sends a bill. Each save is noted before it goes out: without an answer, or when the page is reloaded meanwhile, it is
 * looked for (`openSave`) and never simply sent again. A refusal is looked into as well: a browser sends a request again
 * when its connection breaks, and then only the copy is refused.
 */
export function saver<H extends BillHeader>(
  bill: Bill<H>,
  page: ReturnType<typeof usePage>,
  reading: ReturnType<typeof readBill<H>>,
  typing: ReturnType<typeof typedOnBill<H>>,
) {
  const { t, kind } = bill
  const { attempt, ofEarlier, unanswered, settle, tellOpen } = openSave(bill, page, typing)

  /** The bill as the colleague has left it. Answers whether the goods can be put on top of that. */
  async function takeOver(changes: LineChanges) {
    const hasOwnHeader = bill.isModify
    const putBack = typing.take()
    if (!(await bill.loadData())) return false
    const isOnTop = isAddition(changes, bill)
    if (isOnTop && !hasOwnHeader && bill.isModifiable) {
      if (kind.merge) holdGoods(bill, changes.add ?? [])
      return true
    }
    const who = String(bill.header.modifiedBy || t('colleague', '同事'))
    const news = sentencesOf(reading.news(), t)
    const isThere = putBack()
    // Nothing of the user's is lost, and the page says whose bill it is.
    if (!hasOwnHeader && isOnTop && !changes.add?.length) return false
    const told = isThere
      ? t('changedByColleague', '{0} 刚刚修改了这张单据。您的修改还在，请核对后再保存。', who)
      : t('changedUnderneath', '{0} 刚刚修改了这张单据，现在显示的是最新内容。请核对后重新修改。', who)
    await dialogs.alert({ title: t('Tips', '提示'), content: [told, ...news].join('\n') })
    return false
  }

  async function send(changes: LineChanges, triesLeft: number): Promise<boolean> {
    const name = cachedDataKey(bill)
    let before: Pick<UnansweredSave, 'had' | 'hadCodes'> = { had: {} }
    /** What he has saved he has read, however he hears of it. */
    let read = () => {}
    let failure: unknown
    const result = await withLoading(t('isSaving', '保存中'), async () => {
      try {
        if (await isOld(bill, changes)) return 'overtaken'
        const lines = bill.id ? await withGoods(bill, bill.lines, goodsOf(changes, kind.qtyKey), bill.totalCount) : []
        before = {
          had: hadBefore({ lines, savedQty: bill.savedQty, kind }, changes),
          hadCodes: codesBefore(lines, changes, kind.codesKey),
        }
        // From here on nobody knows, until there is an answer.
        await attempt.hold({
          header: { ...bill.header },
          changes,
          ...before,
          scans: changes.areScans ? unsavedScans(name) : undefined,
        })
        read = reading.saving(changes)
        const { id } = await kind.save(
          bill.header,
          changes,
          bill.lines.filter((line) => line.rowStatus !== 'del'),
        )
        attempt.forget()
        await became(bill, page, id, changes)
        read()
        return 'saved'
      } catch (error) {
        failure = error
        return 'failed'
      }
    })
    if (result === 'saved') return true
    if (result === 'overtaken') return (await takeOver(changes)) && send(changes, triesLeft)
    if (isOpen(failure)) {
      showError(failure)
      const isSaved = await unanswered(changes)
      if (isSaved) read()
      return isSaved
    }
    const reason = await lookInto(bill, changes, before)
    if (reason === 'open') {
      tellOpen()
      return false
    }
    attempt.forget()
    if (reason !== 'saved') return refused(changes, reason, failure, triesLeft)
    await became(bill, page, bill.id, changes)
    read()
    return true
  }

  /** Whoever misses it takes the pieces for saved. A unique code alone tells nobody which piece to put aside. */
  function tellScansRefused(reason: string, { add = [] }: LineChanges) {
    const piece = add.find(({ uniqueCodes = [] }) => uniqueCodes.some((code) => reason.includes(code)))
    const goods = piece && [piece.productName, piece.specName].filter(Boolean).join(' ')
    void dialogs.alert({
      title: t('scansNotSaved', '刚才扫描的商品没有保存'),
      content: [goods, reason].filter(Boolean).join('\n'),
    })
  }

  /** Nothing of the changes is saved. Answers whether they are after another try. */
  async function refused(
    changes: LineChanges,
    reason: Exclude<Awaited<ReturnType<typeof lookInto>>, 'saved' | 'open'>,
    failure: unknown,
    triesLeft: number,
  ) {
    if (reason === 'colleague' && triesLeft) {
      if (!(await takeOver(changes))) return false
      // Where there was only a bill to be taken on, the colleague has done it.
      return (!changes.add?.length && !bill.isModified) || send(changes, triesLeft - 1)
    }
    if (changes.areScans && failure instanceof ServerError) tellScansRefused(failure.message, changes)
    else showError(failure)
    // What it offered before, it no longer takes.
    if (reason === 'gone') bill.failed = failure
    if (reason === 'closed') await reloadChanged(bill)
    if (reason === 'gone' || reason === 'closed') return false
    const isLost = !!changes.add?.length && !changes.areScans && page.shown.value
    return isLost && (await wantsAnotherTry(t)) && saveData(changes)
  }

  async function saveData(changes: LineChanges = {}): Promise<boolean> {
    const last = await ofEarlier(changes)
    return last === 'toSend' ? send(changes, tries) : last === 'saved'
  }

  return { saveData, settle, tellOpen }
}
