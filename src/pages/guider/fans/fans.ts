import { serverTime } from '@/common'
import { allFansQuery, fanListRequest, type CustomerRow, type FanSearchQuery } from '@/guider/customers'
import type { FanChoice } from '@/guider/messages'
import type { ListKind } from '@/lists'

/**
 * The list of fans. The opening page may have passed a filter, in the form of the request or in that of the fans'
 * filter page.
 */
export const fans = (details?: Partial<FanSearchQuery> | FanChoice): ListKind<FanSearchQuery, CustomerRow> => ({
  ...fanListRequest,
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
    return { ...allFansQuery(), sex, adAreaLevel2, adAreaLevel3, subscribeTime, subscribeTimeBegin, subscribeTimeEnd }
  },
  search: [{ field: 'searchTxt', text: ['search2', '搜索'] }],
  detail: (id) => `pages/guider/fansDetail/fansDetail?customerId=${id}`,
  opensFirst: false,
  empty: ['noFans', '暂无粉丝,寻找属于我的粉'],
})

/** The number of calendar months since that time, whatever the day of the month. */
export function monthsSince(time: string, now = serverTime()) {
  const then = new Date(time)
  return Math.abs(now.getFullYear() * 12 + now.getMonth() - then.getFullYear() * 12 - then.getMonth())
}
