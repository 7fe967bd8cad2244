import type { Translate } from '@/api'
import { dialogs } from '@/platform'

/** Once their entry page has closed, these goods are stored nowhere else: only 放弃 discards them, going back doesn't. */
export const wantsAnotherTry = async (t: Translate) =>
  (await dialogs.choose({
    title: t('Tips', '提示'),
    content: t('goodsNotSaved', '刚才录入的商品没有保存，是否再试一次？'),
    confirmText: t('retry', '重试'),
    cancelText: t('giveUp', '放弃'),
  })) !== false
