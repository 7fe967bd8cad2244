import { GetUTCDateDayN } from '@/common/utcTexts'

/** Until when a member's coupons have to hold, as the member system writes it. */
export const endOfToday = () => GetUTCDateDayN(0, 'end').replace(/-/g, '/')
