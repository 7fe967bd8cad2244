import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/**
 * A bill was made of another some time ago, and nobody has heard of it. Whether the user wants that one (true), or to make
 * another (false) of what is left; nothing when the user goes back. Of a moment ago nobody wants another.
 */
export const wantsEarlier = async ({ isRecent }: { isRecent: boolean }, t: Translate) =>
  isRecent ||
  dialogs.choose({
    title: t('Tips', '提示'),
    content: t('madeEarlier', '上次流转没有收到结果，其实已经生成了单据。'),
    confirmText: t('openEarlier', '打开那张单据'),
    cancelText: t('makeAnother', '再流转一次'),
  })
