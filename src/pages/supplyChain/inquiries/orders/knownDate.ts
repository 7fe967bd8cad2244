import { getTime } from '@/common'

/** To the minute. The back end has the year 3000 for a day that nobody knows. */
export const knownDate = (value?: string) => (!value || value.includes('3000-12-31') ? '' : getTime(value))
