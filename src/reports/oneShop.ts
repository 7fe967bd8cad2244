import { stored } from '@/platform'

/** 1 shows one shop on the home of BI, 0 the whole company. */
export const onceType = stored<0 | 1>('onceType', { in: 'session', until: 'signOut' })
/** Which shop; without an id its user is asked. */
export const onceCurrentShop = stored<{ shopId?: number; shopName?: string }>('onceCurrentShop', {
  in: 'session',
  until: 'signOut',
})
