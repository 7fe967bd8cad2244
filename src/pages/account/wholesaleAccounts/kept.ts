import { stored } from '@/platform'
import type { Account } from './accounts'

/** The account that was tapped. `index` is the code of the user's first one, which stays the default. */
export const wholesaleAccountData = stored<{
  contactCodeOrName: string
  contactCode: string
  id: number
  index: string
}>('wholesaleAccountData', { in: 'session', until: 'signOut' })
export const customerDetailData = stored<Account>('customerDetailData', { in: 'session', until: 'signOut' })
