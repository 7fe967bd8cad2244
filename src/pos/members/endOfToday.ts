import { momentText } from '../counter/moment'

/** Until when a member's coupons have to hold, as the member system writes it. */
export const endOfToday = () => momentText('end')
