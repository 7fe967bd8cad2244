import { afterEach } from 'vitest'
import { learnTime } from '@/common'

const learn = (days: number) => learnTime(new Date(Date.now() - days * 86_400_000).toUTCString(), Date.now())

/** The device's date is wrong by so many days, and the server's answers have shown it. */
export const deviceIsAhead = (days: number) => void learn(days)
afterEach(() => deviceIsAhead(0))
