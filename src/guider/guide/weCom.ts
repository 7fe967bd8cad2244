import { plugin } from '@/platform'
import { guide } from './session'

/** The functions of a shell that runs within enterprise WeChat. */
export interface WeCom {
  /** The customer of the open conversation. */
  currentContact: () => Promise<{ userId: string }>
  openChat: (chat: { userIds: string; externalUserIds: string; groupName: string }) => Promise<unknown>
  /** With type 2: the profile of somebody outside the company. */
  openProfile: (contact: { type: number; userid: string }) => Promise<unknown>
  /** The mini program that is running. */
  appId: () => string
  /** Sends a card into the open conversation. */
  sendCard: (message: object) => Promise<unknown>
}

/** Undefined outside enterprise WeChat: functions that need it aren't shown there. */
export const weCom = () => plugin<WeCom>('WeCom')
/** Opens a chat with a customer, for guides who use it. */
export const chatBridge = () => (guide.record.workModel === 1 ? weCom() : undefined)

export const openChat = (externalUserid: string) => {
  const { userId } = guide.record
  return chatBridge()?.openChat({
    userIds: userId ? `${userId};` : '',
    externalUserIds: `${externalUserid};`,
    groupName: '讨论组',
  })
}
