import { call } from '@/api'
import { fullDayText } from '@/common'
import { assumed, type PlazaEvent } from '@/finance'
import type { ListKind } from '@/lists'
import { pageAddress } from '@/platform'

export const RouteName = 'eventsPlaza'
export const withDayTexts = (event: PlazaEvent): PlazaEvent => ({
  ...event,
  effectiveStart: fullDayText(event.effectiveStart),
  effectiveEnd: fullDayText(event.effectiveEnd),
  signUpEffectiveEnd: fullDayText(event.signUpEffectiveEnd),
})

export const events: ListKind<{ ouId: number; RouteName: string }, PlazaEvent> = {
  texts: 'Financial',
  query: ({ ouId }) => ({ ouId, RouteName }),
  ask: (body, { signal }) => call.post('settlementPort', assumed.events, body, { signal }),
  detail: (_id, _context, row) =>
    row
      ? pageAddress('/pages/financial/eventsPlaza/eventsPlazaDetail', {
          data: { id: row.id, ouId: row.ouId, tacticTypeId: row.tacticTypeId },
        })
      : '',
  empty: ['noEvents', '暂时没有活动'],
}
