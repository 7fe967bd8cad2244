import { dialogs } from '@/platform'
import { isAsSent, type Growth } from './fate'
import type { Bill } from './kind'
import type { BillLine, LineChanges } from './line'

/** Names so many goods; the others are only counted. */
const named = 5

/**
 * The user decides what the lines of a bill can't tell: whether the pieces that came on top are from this save. The likelier
 * answer stands in front. Going back decides nothing ("open"): then nothing may go out, and the save stays in doubt.
 */
export async function askWhetherSaved(
  { t, lines }: Pick<Bill, 't' | 'lines'>,
  { add = [], upd = [] }: LineChanges,
  growth: Growth[],
) {
  const unknown = t('unknownQty', '不详')
  const rows = growth.slice(0, named).map(({ skuId, sent, before = unknown, now = unknown }) => {
    const own = [...add, ...upd, ...lines].filter((line) => line.skuId === skuId)
    // Scanned pieces may come without their names.
    const { productName, skuCode, specValueName, specName } =
      own.find((line) => line.productName) ?? own[0] ?? ({} as Partial<BillLine>)
    return t(
      'piecesThere',
      '{0}：之前 {1}，现在 {2}，刚才录入 {3}',
      [productName ?? skuCode, specValueName ?? specName].filter(Boolean).join(' '),
      before,
      now,
      sent,
    )
  })
  if (growth.length > named) rows.push(t('andMoreGoods', '等 {0} 种商品', growth.length))
  const isLikely = isAsSent(growth)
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
