import { serverTime } from '@/common'
import { stored } from '@/platform'

/** When this counter last took money, or gave some back (ms). A handover that ended before doesn't have it. */
export const lastTaking = stored<number>('lastTaking', { in: 'large', until: 'removed' })
/** Call it once the back end has the sale. */
export const noteTaking = () => lastTaking.set(serverTime().getTime())
