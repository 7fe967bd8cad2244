import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/**
 * A bill was made of another, but the answer got lost. Asks whether to open that bill (true), or to make one more of what is left
 * (false). A user who goes back answers nothing, and is asked again next time. A bill that was made a moment ago is opened
 * without a question.
 */
export async function wantsEarlier(
  { isRecent, reopen }: { isRecent: boolean; reopen: () => Promise<unknown> },
  t: Translate,
) {
  if (isRecent) return true
  const isWanted = await dialogs.choose({
    title: t('Tips', '提示'),
    content: t('madeEarlier', '上次流转没有收到结果，其实已经生成了单据。'),
    confirmText: t('openEarlier', '打开那张单据'),
    cancelText: t('makeAnother', '再流转一次'),
  })
  if (isWanted === undefined) await reopen()
  return isWanted
}
