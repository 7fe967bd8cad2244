import type { Text, Translate } from '@/api'
import { useAttempt } from '@/changes'
import type { MessageItem } from '@/guider/messages'

/** The older way: one message after the other, as in a chat. The page gets its items passed. */
export const massChatPage = '/pages/guider/masChat/masChat'
export const massLogPage = '/pages/guider/massmes/massmes'

/** The outcome of sending an item. Without an answer it may have arrived. */
export type SendState = 'sent' | 'refused' | 'unknown'

interface MsgInfo {
  /** Missing for a text that was typed. */
  contentTypeId?: number
  contentKeyId?: string | number
  contentKeyExt?: string | number
  contentKeyValue: string
  data: string
}
const record = (contentTypeId: number, key: string | number, value: object): MsgInfo => ({
  contentTypeId,
  contentKeyId: key,
  contentKeyExt: key,
  contentKeyValue: '',
  data: JSON.stringify(value),
})

/** An item in the format of the service. */
export function msgInfoOf(item: MessageItem): MsgInfo {
  switch (item.kind) {
    case 'Pic':
      return { contentTypeId: 1, contentKeyValue: item.url, data: '' }
    case 'Goods':
      return record(2, item.goods.goods_commonid, item.goods)
    case 'Voucher':
      return record(3, item.coupon.id, item.coupon)
    case 'Special':
      return record(4, item.activity.special_id, item.activity)
    case 'net':
      return { contentKeyValue: [item.page.title, item.page.desc, item.page.url].filter(Boolean).join('\n'), data: '' }
    case 'text':
      return item.wordId
        ? {
            contentTypeId: 5,
            contentKeyId: item.wordId,
            contentKeyExt: item.wordId,
            contentKeyValue: item.text,
            data: item.text,
          }
        : { contentKeyValue: item.text, data: '' }
  }
}

const names: Record<MessageItem['kind'], Text> = {
  text: ['massText', '文字'],
  Pic: ['massPicture', '图片'],
  Goods: ['massGoods', '商品'],
  Voucher: ['massCoupon', '优惠券'],
  Special: ['massActivity', '活动'],
  net: ['massWebPage', '网页'],
}
export const itemName = ({ kind }: Pick<MessageItem, 'kind'>) => names[kind]

/** Identifies what a customer would notice as a repetition: the same goods with another price are still the same goods. */
function contentOf(item: MessageItem) {
  const { contentKeyId, contentKeyValue } = msgInfoOf(item)
  return item.kind === 'text' ? item.text : `${item.kind} ${contentKeyId ?? contentKeyValue}`
}

/** The service can't be asked about a message: without an answer it stays open until the guide says whether it arrived. */
export const massTry = (item: MessageItem, t: Translate) =>
  useAttempt<true, SendState>({
    name: `massMessage:${contentOf(item)}`,
    t,
    texts: { doing: ['sendingMass', '正在发送...'], open: ['sendUnknown', '没有收到结果'] },
  })
