import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/**
 * Asks the clerk whether a piece was counted that was sent without a response. The count is one higher since then,
 * perhaps by a colleague's piece. Undefined when the user cancels.
 */
export const askWhetherCounted = (t: Translate, name: string, countBefore: number, countNow: number) =>
  dialogs.choose({
    title: t('wasItCounted', '这一件计入了吗？'),
    content: t(
      'countedThen',
      '没有收到结果，也可能是同事扫描了同样的商品。\n{0}：{1} → {2}',
      name,
      countBefore,
      countNow,
    ),
    confirmText: t('isCounted', '已经计入'),
    cancelText: t('isNotCounted', '没有计入'),
  })
