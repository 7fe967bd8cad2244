import { nextTick } from 'vue'
import { momentText } from '@/common'
import { dialogs } from '@/platform'
import { chooseInSheet } from '@/select'
import type { Bill, RecentBill } from '../kind'
import type { BillLine, LineChanges } from '../../lines/line'
import type { findOnBill } from './onBill'

/**
 * Shows the bills that a lost save may have created, above whatever page the user is on. Returns nothing if the user
 * goes back. `isOthers`: the save was for another new bill than the present one. `at` is when it was sent.
 */
export async function askForTwin(t: Bill['t'], bills: RecentBill[], isOthers: boolean, at: number) {
  const choice = await chooseInSheet(
    isOthers
      ? t('otherBillUnanswered', '刚填的这张，下面已经有了吗？')
      : t('isBillAmongThese', '{0} 的保存没有结果，是下面的单据吗？', momentText(at)),
    bills.map(({ billCode, createdTime, text }) => ({ name: billCode, note: `${momentText(createdTime)} ${text}` })),
    undefined,
    isOthers ? t('saveAsAnother', '这是另一张，保存') : t('noneOfThese', '都不是，重新保存'),
  )
  return choice === -1 ? 'none' : choice === undefined ? undefined : bills[choice]
}

/** The number of goods that are named; the others are only counted. */
const mostNamed = 5

/**
 * Asks the user what the lines of a bill can't tell: whether the added pieces are from this save. The more likely
 * answer stands first. Going back decides nothing ("open"), so nothing may be sent, and the save stays in doubt.
 */
export async function askWhetherSaved(
  t: Bill['t'],
  { add = [], upd = [] }: LineChanges,
  { growth, isLikely, lines }: Pick<Awaited<ReturnType<typeof findOnBill>>, 'growth' | 'isLikely' | 'lines'>,
) {
  const unknown = t('unknownQty', '不详')
  const rows = growth.slice(0, mostNamed).map(({ skuId, sentQty, qtyBefore = unknown, qtyNow = unknown }) => {
    const skuLines = [...add, ...upd, ...lines].filter((line) => line.skuId === skuId)
    // Scanned pieces may come without their names.
    const { productName, skuCode, specValueName, specName } =
      skuLines.find((line) => line.productName) ?? skuLines[0] ?? ({} as Partial<BillLine>)
    return t(
      'piecesThere',
      '{0}：之前 {1}，现在 {2}，刚才录入 {3}',
      [productName ?? skuCode, specValueName ?? specName].filter(Boolean).join(' '),
      qtyBefore,
      qtyNow,
      sentQty,
    )
  })
  if (growth.length > mostNamed) rows.push(t('andMoreGoods', '等 {0} 种商品', growth.length))
  const [areSaved, areNotSaved] = [t('areSaved', '已经保存'), t('areNotSaved', '没有保存')]
  const isFront = await dialogs.choose({
    title: t('areTheySaved', '刚才的商品保存了吗？'),
    content: [t('saveWithoutAnswer', '没有收到保存结果，也可能是别人录入了同样的商品。请核对：'), ...rows].join('\n'),
    confirmText: isLikely ? areSaved : areNotSaved,
    cancelText: isLikely ? areNotSaved : areSaved,
  })
  if (isFront === undefined) return 'open'
  return isFront === isLikely ? 'saved' : 'missing'
}

/**
 * Says that scans were refused, and stays until it is read: else the user takes the pieces for saved. The goods are named,
 * since a unique code alone tells nobody which piece to put aside.
 */
export function tellScansRefused(
  { t }: Pick<Bill, 't'>,
  { add = [], upd = [] }: LineChanges,
  reason: string,
  codesThere: string[],
) {
  const goodsWith = (isIt: (code: string) => boolean) => {
    const piece = [...add, ...upd].find(({ barcode, uniqueCodes = [] }) =>
      [barcode, ...uniqueCodes].some((code) => code && isIt(code)),
    )
    return [piece?.productName, piece?.specValueName || piece?.specName].filter(Boolean).join(' ')
  }
  const refusalTexts = [goodsWith((code) => reason.includes(code)), reason]
  const duplicateTexts = codesThere.map((code) => `${goodsWith((other) => other === code)} ${code}`.trim())
  void dialogs.alert({
    title: duplicateTexts.length
      ? t('codesThereAlready', '这些唯一码已在单据中，没有重复录入')
      : t('scansNotSaved', '刚才扫描的商品没有保存'),
    content: (duplicateTexts.length ? duplicateTexts : refusalTexts).filter(Boolean).join('\n'),
  })
}

/** Waits until the user has read the message, because the bill may have been saved. */
export async function tellUnanswered({ id, t }: Pick<Bill, 'id' | 't'>) {
  await nextTick()
  await dialogs.alert({
    title: t('Tips', '提示'),
    content: id
      ? t('saveUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时会先核对。')
      : t('newBillUnanswered', '没有收到保存结果，单据可能已经保存。再次保存时，请先核对今天的单据。'),
  })
}
