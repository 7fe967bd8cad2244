import { stored } from '@/platform'
import type { GuideActivity, GuideCoupon, MallGoods } from '../requests/assumed'
import type { FanSearchQuery, MemberListQuery } from '../customers/customers'

/** A recipient, with all ids from the row in which they were chosen. */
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
/** One condition of a filter: one of the usual answers, or custom bounds. */
export interface Choice {
  quick: string
  from: string
  to: string
}
/** The result of the filters for fans: as a query, as it was chosen, and in words. */
export type FanChoice = Partial<FanSearchQuery> & { addTime: string; since: Choice; texts: string[] }

/** The customers chosen for a message, with the state of the page, which opens again for a change. */
export interface CustomerPick {
  /** Members, fans, or both. */
  isMember: boolean | ''
  total: number
  /** The people who were ticked one by one. */
  users: Person[]
  mbGroupId?: number
  mbGroupName?: string
  byType?: number
  dtlId?: number
}

const sessionOptions = { in: 'session', until: 'signOut' } as const

/**
 * The values that the pages for a message to many customers pass to each other. Together they are the message that is being
 * written, so that it survives a reload; each page reads only its own.
 */
export const mailboxes = {
  selectPra: stored<CustomerPick>('selectPra', sessionOptions),
  /** Everybody found by the condition is a recipient, except `exceptUsers`. */
  isSpeical: stored<boolean>('isSpeical', sessionOptions),
  exceptUsers: stored<Person[]>('exceptUsers', sessionOptions),
  memberCondition: stored<Partial<MemberListQuery>>('memberCondition', sessionOptions),
  fanCondition: stored<Partial<FanSearchQuery>>('fanCondition', sessionOptions),
  /** The tab of the page: 0 all, 1 members, 2 fans, 3 by tags. */
  selectIndex: stored<number>('selectIndex', sessionOptions),

  /** The result of the filters. */
  filterSelect: stored<Partial<MemberListQuery>>('filterSelect', sessionOptions),
  specialQFSelet: stored<Record<string, Choice>>('specialQFSelet', sessionOptions),
  /** The chosen conditions for members, in words. */
  filterTexts: stored<string[]>('filterTexts', sessionOptions),
  /** The conditions by which fans were filtered. */
  fansQFSelet: stored<FanChoice>('fansQFSelet', sessionOptions),
  /** The ids of the chosen tags. */
  tagQFSelect: stored<number[]>('tagQFSelect', sessionOptions),
  /** The segment that was tapped in the customers' analysis. */
  consumptionTitle: stored<string>('consumptionTitle', sessionOptions),
  /** The remark of the customer group that gets the message. */
  group_remark: stored<string>('group_remark', sessionOptions),

  textMsg: stored<string>('textMsg', sessionOptions),
  /** A phrase that was chosen for the message, and the last one that was inserted. */
  dataQYWord: stored<Phrase>('dataQYWord', sessionOptions),
  wordsBook: stored<Phrase>('wordsBook', sessionOptions),
  /** The message's picture. */
  picObj: stored<{ picurl: string }>('picObj', sessionOptions),
  /** The goods, coupon, activity and web page of the message. */
  dataQYgoods: stored<MallGoods>('dataQYgoods', sessionOptions),
  dataQYcard: stored<GuideCoupon>('dataQYcard', sessionOptions),
  dataQYAct: stored<GuideActivity>('dataQYAct', sessionOptions),
  dataQYnet: stored<WebPageMessage>('dataQYnet', sessionOptions),
  /** The parts of the message that were refused, as they were then. */
  refused: stored<string[]>('massRefused', sessionOptions),
}

/** Whether a message with any content is being written. */
export const hasMessageDraft = () =>
  (['textMsg', 'picObj', 'dataQYgoods', 'dataQYcard', 'dataQYAct', 'dataQYnet'] as const).some(
    (name) => !!mailboxes[name].get(),
  )

/** Clears everything, so that a new message doesn't begin with parts of the last one. */
export const clearMailboxes = () => Object.values(mailboxes).forEach((box) => box.remove())
