import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/** A piece was sent without an answer, and the count is one higher since then: only the clerk knows whose piece that was. Undefined when the user goes back. */
export const askWhetherCounted = (t: Translate, name: string, before: number, now: number) =>
  dialogs.choose({
    title: t('wasItCounted', '这一件计入了吗？'),
    content: t('countedThen', '没有收到结果，也可能是同事扫描了同样的商品。\n{0}：{1} → {2}', name, before, now),
    confirmText: t('isCounted', '已经计入'),
    cancelText: t('isNotCounted', '没有计入'),
  })
