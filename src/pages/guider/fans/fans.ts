import { allFans, fanPages, type CustomerRow, type FanChoice, type FanSearchQuery } from '@/guider'
import type { ListKind } from '@/lists'

/** Another page may have said who is wanted: in its own words, or as the filter of fans has them. */
export const fans = (details?: Partial<FanSearchQuery> | FanChoice): ListKind<FanSearchQuery, CustomerRow> => ({
  ...fanPages,
  texts: ['guider', 'guider_member'],
  query: () => {
    if (details && !('since' in details)) return details as FanSearchQuery
    const {
      sex = [],
      adAreaLevel2 = '',
      adAreaLevel3 = '',
      subscribeTime = '',
      subscribeTimeBegin,
      subscribeTimeEnd,
    } = details ?? {}
    return { ...allFans(), sex, adAreaLevel2, adAreaLevel3, subscribeTime, subscribeTimeBegin, subscribeTimeEnd }
  },
  search: [{ field: 'searchTxt', text: ['search2', '搜索'] }],
  detail: (id) => `pages/guider/fansDetail/fansDetail?customerId=${id}`,
  opensFirst: false,
  empty: ['noFans', '暂无粉丝,寻找属于我的粉'],
})

/** Calendar months, whatever the day. */
export function monthsSince(time: string, now = new Date()) {
  const then = new Date(time)
  return Math.abs(now.getFullYear() * 12 + now.getMonth() - then.getFullYear() * 12 - then.getMonth())
}
