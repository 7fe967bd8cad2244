import { stored } from '@/platform'
import type { GuideActivity, GuideCoupon, MallGoods } from './assumed'
import type { FanSearchQuery, MemberListQuery } from './customers'

/** Somebody who gets a message, by all the numbers that her row had. */
export interface Person {
  /** 0 for a customer who is no member. */
  memberId: number
  customerId: number
  openId?: string
  unionId?: string
}
export interface WebPageMessage {
  picurl: string
  title: string
  desc: string
  url: string
}
export interface Phrase {
  id: number
  text: string
}
/** One condition of a filter: one of the usual answers, or bounds of one's own. */
export interface Choice {
  quick: string
  from: string
  to: string
}
/** What a filter of fans has chosen: also as it was chosen, and in words. */
export type FanChoice = Partial<FanSearchQuery> & { addTime: string; since: Choice; texts: string[] }

/** The customers chosen for a message, and where: the same page opens for a change. */
export interface CustomerPick {
  /** Members, fans, or either. */
  isMember: boolean | ''
  total: number
  /** Those ticked one by one. */
  users: Person[]
  mbGroupId?: number
  mbGroupName?: string
  byType?: number
  dtlId?: number
}

const here = { in: 'session', until: 'signOut' } as const

/**
 * What the pages of a message to many customers hand to each other. Together they are the message that is being written,
 * so that a reload finds it; each of the pages reads what it knows, and nothing else.
 */
export const mailboxes = {
  selectPra: stored<CustomerPick>('selectPra', here),
  /** Everybody whom the condition finds is meant, but for `exceptUsers`. */
  isSpeical: stored<boolean>('isSpeical', here),
  exceptUsers: stored<Person[]>('exceptUsers', here),
  memberCondition: stored<Partial<MemberListQuery>>('memberCondition', here),
  fanCondition: stored<Partial<FanSearchQuery>>('fanCondition', here),
  /** The chooser's tab: 0 all, 1 members, 2 fans, 3 by tags. */
  selectIndex: stored<number>('selectIndex', here),

  /** What the filters have chosen. */
  filterSelect: stored<Partial<MemberListQuery>>('filterSelect', here),
  specialQFSelet: stored<Record<string, Choice>>('specialQFSelet', here),
  /** The chosen conditions of members in words. */
  filterTexts: stored<string[]>('filterTexts', here),
  fansQFSelet: stored<FanChoice>('fansQFSelet', here),
  tagQFSelect: stored<number[]>('tagQFSelect', here),
  /** The part of the customers that was tapped in their analysis. */
  consumptionTitle: stored<string>('consumptionTitle', here),
  group_remark: stored<string>('group_remark', here),

  textMsg: stored<string>('textMsg', here),
  /** A phrase on its way to the message, and the last one that has come there. */
  dataQYWord: stored<Phrase>('dataQYWord', here),
  wordsBook: stored<Phrase>('wordsBook', here),
  picObj: stored<{ picurl: string }>('picObj', here),
  dataQYgoods: stored<MallGoods>('dataQYgoods', here),
  dataQYcard: stored<GuideCoupon>('dataQYcard', here),
  dataQYAct: stored<GuideActivity>('dataQYAct', here),
  dataQYnet: stored<WebPageMessage>('dataQYnet', here),
  /** The parts of the message that were refused, as they stood then. */
  refused: stored<string[]>('massRefused', here),
}

/** Whether a message is being written that has any content. */
export const isBeingWritten = () =>
  (['textMsg', 'picObj', 'dataQYgoods', 'dataQYcard', 'dataQYAct', 'dataQYnet'] as const).some(
    (name) => !!mailboxes[name].get(),
  )

/** A new message begins with nothing of the last one. */
export const clearMailboxes = () => Object.values(mailboxes).forEach((box) => box.remove())
