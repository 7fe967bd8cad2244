import { call } from '@/api'
import { fullDayText } from '@/common'
import { assumed } from '@/finance'
import type { ListKind } from '@/lists'
import { pageAddress } from '@/platform'

/** An activity of the chain that organisations may join. */
export interface PlazaEvent {
  id: number
  tacticId: number
  ouId: number
  tacticTypeId: number
  tacticTypeName?: string
  activityName: string
  activityDescription?: string
  pictureUrl?: string
  effectiveStart: string
  effectiveEnd: string
  signUpEffectiveEnd: string
  isSignUp?: boolean
}
export const RouteName = 'eventsPlaza'
export const withDays = (event: PlazaEvent): PlazaEvent => ({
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
