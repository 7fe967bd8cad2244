import { expect, test } from 'vitest'
import { dateText } from '@/common'
import { boundsOf, type InquiryTime, type TimeRules } from './time'

const margins: TimeRules = { beginsYesterday: true, untilNow: true }
test.each<[string, InquiryTime, TimeRules, string, string]>([
  ['today goes on', { kind: '日报' }, {}, '2027/03/01 00:00:00', '2027/03/01 12:30:00'],
  ['a margin begins with yesterday', { kind: '日报' }, margins, '2027/02/28 00:00:00', '2027/02/28 23:59:59'],
  ['on its first day a month is empty', { kind: '月报' }, {}, '2027/03/01 00:00:00', '2027/02/28 23:59:59'],
  ['a year ends yesterday', { kind: '年报' }, margins, '2027/01/01 00:00:00', '2027/02/28 23:59:59'],
  [
    'but now where it was picked',
    { kind: '年报', picked: new Date(2027, 0, 1) },
    margins,
    '2027/01/01 00:00:00',
    '2027/03/01 12:30:00',
  ],
  ['December', { kind: '月报', picked: new Date(2026, 11, 1) }, {}, '2026/12/01 00:00:00', '2026/12/31 23:59:59'],
])('the period of an inquiry: %s', (_case, time, rules, from, until) => {
  expect(boundsOf(time, rules, new Date(2027, 2, 1, 12, 30)).map((date) => dateText(date, 'Y/m/d H:i:s'))).toEqual([
    from,
    until,
  ])
})
