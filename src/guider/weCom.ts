import { plugin } from '@/platform'
import { guide } from './session'

/** What a shell offers within enterprise WeChat. */
export interface WeCom {
  /** Who is a contact of the conversation that is open. */
  currentContact: () => Promise<{ userId: string }>
  openChat: (chat: { userIds: string; externalUserIds: string; groupName: string }) => Promise<unknown>
  /** Of type 2, the profile of somebody outside the company. */
  openProfile: (contact: { type: number; userid: string }) => Promise<unknown>
  /** The mini program that runs here. */
  appId: () => string
  /** Sends a card into the conversation that is open. */
  sendCard: (message: object) => Promise<unknown>
}

/** Nothing outside enterprise WeChat: what needs it isn't shown there. */
export const weCom = () => plugin<WeCom>('WeCom')
/** The way to a customer by chat, where the guide works so. */
export const chatBridge = () => (guide.record.workModel === 1 ? weCom() : undefined)

export const openChat = (externalUserid: string) => {
  const { userId } = guide.record
  return chatBridge()?.openChat({
    userIds: userId ? `${userId};` : '',
    externalUserIds: `${externalUserid};`,
    groupName: '讨论组',
  })
}
