import { stored } from '@/platform'

/** The settings as they stand, for the page that changes the type and then saves them all. */
export const setreartypeName = stored<{ typeName: string; typeId: number; ouId: number | ''; stockId: number | '' }>(
  'setreartypeName',
  { in: 'session', until: 'signOut' },
)
