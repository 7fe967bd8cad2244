import { getTime, isKnownDate } from '@/common'

/** To the minute, and empty for an unknown date. */
export const knownDate = (value?: string) => (isKnownDate(value) ? getTime(value) : '')
