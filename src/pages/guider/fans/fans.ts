import type { CustomerRow } from '@/guide'
import type { ListKind } from '@/lists'

/** What the service is asked about those who follow the chain. */
export interface FanSearchQuery {
  searchTxt: string
  /** 1 male, 2 female, 0 unknown. */
  sex: number[]
  adAreaLevel1: string
  adAreaLevel2: string
  adAreaLevel3: string
  subscribeTime: string
  subscribeTimeBegin?: string
  subscribeTimeEnd?: string
  tags: unknown[]
}
const everybody = (): FanSearchQuery => ({ searchTxt: '', sex: [], adAreaLevel1: '', adAreaLevel2: '', adAreaLevel3: '', subscribeTime: '', tags: [] })

/** Another page may have said who is wanted. */
export const fans = (details?: FanSearchQuery): ListKind<FanSearchQuery, CustomerRow> => ({
  texts: ['guider', 'guider_member'], service: 'wx', url: 'GuiderV2FanService/Search', pageFields: ['skipCount', 'maxResultCount'],
  query: () => ({ ...everybody(), ...details }), search: [{ field: 'searchTxt', text: ['search2', '搜索'] }],
  detail: (id) => `pages/guider/fansDetail/fansDetail?customerId=${id}`, opensFirst: false, empty: ['noFans', '暂无粉丝,寻找属于我的粉'],
})

/** Calendar months, whatever the day. */
export function monthsSince(time: string, now = new Date()) {
  const then = new Date(time)
  return Math.abs(now.getFullYear() * 12 + now.getMonth() - then.getFullYear() * 12 - then.getMonth())
}
