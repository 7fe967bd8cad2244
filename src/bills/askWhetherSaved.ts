import { dialogs } from '@/platform'
import type { Growth } from './fate'
import type { Bill } from './kind'
import type { BillLine, LineChanges } from './line'

/** Names so many goods; the others are only counted. */
const named = 5

/** The clerk decides what the lines of a bill can't tell: whether the pieces that came on top are his. */
export function askWhetherSaved(
  { t, lines }: Pick<Bill, 't' | 'lines'>,
  { add = [], upd = [] }: LineChanges,
  growth: Growth[],
) {
  const unknown = t('unknownQty', '不详')
  const rows = growth.slice(0, named).map(({ skuId, sent, before = unknown, now = unknown }) => {
    const { productName, specValueName, specName } =
      [...add, ...upd, ...lines].find((line) => line.skuId === skuId && line.productName) ?? ({} as Partial<BillLine>)
    return t(
      'piecesThere',
      '{0}：之前 {1}，现在 {2}，刚才录入 {3}',
      [productName, specValueName ?? specName].filter(Boolean).join(' '),
      before,
      now,
      sent,
    )
  })
  if (growth.length > named) rows.push(t('andMoreGoods', '等 {0} 种商品', growth.length))
  return dialogs.confirm({
    title: t('areTheySaved', '刚才的商品保存了吗？'),
    content: [t('saveWithoutAnswer', '没有收到保存结果，也可能是别人录入了同样的商品。请核对：'), ...rows].join('\n'),
    confirmText: t('areSaved', '已经保存'),
    cancelText: t('areNotSaved', '没有保存'),
  })
}
