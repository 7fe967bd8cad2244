import { getTime, isKnownDate } from '@/common'

/** To the minute, and nothing where nobody knows it. */
export const knownDate = (value?: string) => (isKnownDate(value) ? getTime(value) : '')
