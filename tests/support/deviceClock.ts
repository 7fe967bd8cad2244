import { afterEach } from 'vitest'
import { learnTime } from '@/common'

const learn = (days: number) => learnTime(new Date(Date.now() - days * 86_400_000).toUTCString(), Date.now())

/** Lets the app learn from a server's response that the device's date is this many days ahead. */
export const deviceIsAhead = (days: number) => void learn(days)
afterEach(() => deviceIsAhead(0))
