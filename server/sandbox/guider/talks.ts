import type { Request } from '../service'
import type { World } from '../world'
import { customersOf, openIdOf, type Customer } from './customers'
import { guideOf } from './guides'

/** 0 the system, 1 the guide, 2 the customer. */
export interface Message {
  type: 0 | 1 | 2
  content: string
  time: string
  isRead: boolean
}
/** The messages between a guide and a customer. */
export interface Talk {
  openId: string
  employeeId: number
  customer: Customer
  messages: Message[]
}

const day = 86_400_000
const message = (type: Message['type'], content: string, daysAgo: number, isRead = type !== 2): Message => ({
  type,
  content,
  time: new Date(Date.now() - daysAgo * day).toISOString(),
  isRead,
})
const openings = [
  [message(2, '这件针织开衫还有燕麦色吗？', 0.1)],
  [
    message(2, '[微笑] 上次买的裤子很合身', 1.2),
    message(1, '谢谢您！新款到店我第一时间告诉您。', 1.1),
    message(2, '好的，生日有优惠吗？', 0.05),
  ],
  [message(0, '你们已经是好友了，可以开始聊天', 9), message(1, '您好，我是您的专属顾问。', 9)],
  Array.from({ length: 24 }, (_, index) =>
    message(
      index % 2 ? 1 : 2,
      index % 2 ? `好的，第 ${index} 件给您留着` : `请帮我留一下第 ${index + 1} 件`,
      30 - index,
      true,
    ),
  ),
]

function makeTalks(world: World, employeeId: number): Talk[] {
  return customersOf(world, employeeId)
    .slice(0, 14)
    .map((customer, index) => ({
      openId: openIdOf(customer),
      employeeId,
      customer,
      messages: [...(openings[index] ?? [message(1, '您好，我是您的专属顾问。', 12 + index)])],
    }))
}
const talksByGuide = (world: World) => world.keep('talks', () => new Map<number, Talk[]>())
export function talksOf(world: World, employeeId: number) {
  if (!talksByGuide(world).has(employeeId)) talksByGuide(world).set(employeeId, makeTalks(world, employeeId))
  return talksByGuide(world).get(employeeId)!
}
const lastOf = ({ messages }: Talk) => messages[messages.length - 1]
export const latestFirst = (talks: Talk[]) =>
  [...talks].sort((one, other) => lastOf(other).time.localeCompare(lastOf(one).time))
const sideOf = (employeeId: number) => `g${employeeId}`

/** A message as plain text, for the phone of the demo, which shows no pictures. */
export function plainText(content: string) {
  if (content.startsWith('img[')) return '[图片]'
  return content.startsWith('html[')
    ? `[卡片] ${content
        .slice(5, -1)
        .replace(/<[^>]+>/g, ' ')
        .trim()}`
    : content
}

export const talkRow = (talk: Talk) => {
  const { content, time } = lastOf(talk)
  return {
    fanHeadUrl: '',
    fanNickName: talk.customer.name,
    type: talk.customer.id ? 1 : 2,
    content,
    messageTime: time,
    msgNum: talk.messages.filter(({ type, isRead }) => type === 2 && !isRead).length,
    openId: talk.openId,
    from: sideOf(talk.employeeId),
    to: talk.openId,
  }
}

export function talkAsked(request: Request, openId: unknown) {
  return talksOf(request.world, guideOf(request).id).find((talk) => talk.openId === openId)
}
