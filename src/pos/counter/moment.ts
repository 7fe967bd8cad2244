import { GetUTCDateDayN } from '@/common/utcTexts'

/** Now, or the end of today, as the services of the till write it: "2026/12/23T13:40:00.000Z". */
export const momentText = (bound?: 'end') => GetUTCDateDayN(0, bound).replaceAll('-', '/')
