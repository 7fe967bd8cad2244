import { serverTime } from '@/common'
import { valueText, type MessageItem } from '@/guider/messages'
import type { GuideActivity, GuideCoupon, MallGoods } from '@/guider/requests'
import { toast } from '@/platform'
import type { GuideRecord } from '@/store'
import { replaceEmoji } from './emojis'

/** A message as the service stores it: 0 from the system, 2 from the customer, all others from the guide. */
export interface KeptMessage {
  type: number
  content: string
  createdTime?: string
}
export interface ChatMessage {
  id: number
  side: 'system' | 'guide' | 'customer'
  kind: 'text' | 'img' | 'html'
  /** The text, the picture's address or the card's HTML. */
  content: string
  time?: string
  /** Being sent, refused, or without an answer; undefined once the service has it. */
  state?: 'sending' | 'refused' | 'unknown'
  /** The item that is sent for the message, and when it was last sent (ms). */
  item?: ChatItem
  sentAt?: number
}

/** The items that a guide can send here. Web pages are left out, since a chat has no card for them. */
export type ChatItem = Exclude<MessageItem, { kind: 'net' }>

const between = (content: string, mark: string) => content.slice(mark.length, content.endsWith(']') ? -1 : undefined)

/** A text that begins with a tag is a card or a picture. */
export function readContent(content: string): Pick<ChatMessage, 'kind' | 'content'> {
  if (content.startsWith('html[')) return { kind: 'html', content: between(content, 'html[') }
  if (content.startsWith('img[')) return { kind: 'img', content: between(content, 'img[') }
  return { kind: 'text', content: replaceEmoji(content) }
}

let lastId = 0
export const newId = () => ++lastId
export const shownMessage = ({ type, content, createdTime }: KeptMessage): ChatMessage => ({
  id: newId(),
  side: type === 0 ? 'system' : type === 2 ? 'customer' : 'guide',
  time: createdTime,
  ...readContent(content ?? ''),
})

const escaped = (text: unknown) =>
  String(text ?? '').replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`)

/** A coupon as a card. It has inline styles, since the customer's phone shows it too. */
const couponCard = (coupon: GuideCoupon) =>
  `<div style="display:flex;align-items:center"><div>${escaped(valueText(coupon))}</div><div style="margin-left:15px;font-size:12px">快来领取专享优惠券<br>${escaped(coupon.expdImitedStr)}</div></div>`
/**
 * Whether the item can be sent in a chat. A coupon's card shows its amount or discount, so a coupon for a gift, which
 * has neither, can't be sent, and the guide is told so.
 */
export function checkSendable(item: ChatItem) {
  const isFine = item.kind !== 'Voucher' || !!valueText(item.coupon)
  if (!isFine) toast('聊天中只能发送代金券和折扣券')
  return isFine
}

const picturedCard = (picture: string, name: string, note: string, names: [string, string]) =>
  `<div style="display:flex"><img src="${escaped(picture)}" style="width:50%;height:90px"><div style="margin-left:10px;font-size:12px;color:#333333"><div class="${names[0]}">${escaped(name)}</div><div class="${names[1]}">${escaped(note)}</div></div></div>`
const goodsCard = ({ goods_image_url, goods_name, goods_price }: MallGoods) =>
  picturedCard(goods_image_url, goods_name, `￥${goods_price}`, ['goodsName', 'goodsPrice'])
const activityCard = ({ special_image, special_title, special_desc }: GuideActivity) =>
  picturedCard(special_image, special_title, special_desc, ['specialName', 'specialDesc'])

/** The content as it is stored, and as the customer's phone shows it. */
export function writtenItem(item: ChatItem) {
  if (item.kind === 'text') return { content: item.text, type: '', data: item.text, isText: true }
  if (item.kind === 'Pic')
    return { content: `img[${item.url}]`, type: 'Pic', data: JSON.stringify({ url: item.url }), isText: false }
  if (item.kind === 'Voucher')
    return {
      content: `html[${couponCard(item.coupon)}]`,
      type: 'Voucher',
      data: JSON.stringify(item.coupon),
      isText: false,
    }
  if (item.kind === 'Goods')
    return { content: `html[${goodsCard(item.goods)}]`, type: 'Goods', data: JSON.stringify(item.goods), isText: false }
  return {
    content: `html[${activityCard(item.activity)}]`,
    type: 'Special',
    data: JSON.stringify(item.activity),
    isText: false,
  }
}

export interface Sides {
  openId: string
  from: string
  to: string
}
export function outgoing(
  item: ChatItem,
  { openId, from, to }: Sides,
  { groupId, ouId, employeeId }: Partial<GuideRecord>,
) {
  const { content, type, data, isText } = writtenItem(item)
  return {
    groupId,
    ouId,
    employeeId,
    employeeId_Name: '',
    fanId_Name: '',
    memberId_Nmae: '',
    lastTime: serverTime().toISOString(),
    chatMessagesInfos: [{ chatFlowid: 2, content, isReaded: false, isOnline: false, openId, type, data }],
    grpcSession: {},
    isText,
    msgType: 1,
    isApp: 1,
    from,
    to,
  }
}

/** The guide's messages, latest first. */
export const guideTexts = (latest: KeptMessage[]) =>
  latest.filter(({ type }) => type !== 0 && type !== 2).map(({ content }) => content)

/** Whether a message without an answer has arrived: looks for its text among the guide's messages since the last known one. */
export function hasArrived(latestTexts: string[], knownTexts: string[], content: string) {
  const firstKnownIndex = latestTexts.findIndex((_text, start) =>
    latestTexts.slice(start).every((text, index) => text === knownTexts[index]),
  )
  return latestTexts.slice(0, firstKnownIndex < 0 ? undefined : firstKnownIndex).includes(content)
}
