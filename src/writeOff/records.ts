import { GetUTCDateStr } from '@/common'
import type { ListKind } from '@/lists'
import type { ActivityRecord, CouponRecord } from './assumed'

type Row = ActivityRecord | CouponRecord
interface Days {
  startTime: string
  endTime: string
}

/** The lists of written-off codes, by days and by type of activity. `Q` has their other filters. */
export function recordsOf<Q extends object>(
  texts: string,
  ask: NonNullable<ListKind<Q & Days, Row>['ask']>,
  more: Partial<ListKind<Q & Days, Row>> = {},
) {
  const kind: ListKind<Q & Days, Row> = {
    texts,
    ask,
    pageFields: ['skipCount', 'maxResultCount'],
    query: () => ({ startTime: '', endTime: '' }) as Q & Days,
    idOf: (row) => ('luckCode' in row ? row.luckCode : row.couponCode),
    empty: ['noWriteOffs', '这段时间没有核销'],
    period: {
      offers: ['today', 'last7days', 'thisMonth'],
      first: 'last7days',
      custom: true,
      fields: ([from, until]) =>
        ({ startTime: GetUTCDateStr(from), endTime: GetUTCDateStr(until) }) as Partial<Q & Days>,
    },
    ...more,
  }
  return kind as unknown as ListKind<object, Row>
}
