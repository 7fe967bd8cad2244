import { stored } from '@/platform'

/** The menu entry from which a record is opened. The back end may have a rule for this entry that makes the codes. */
export const codeRuleRoute = stored<string>('isLimitCodeRouter', { in: 'session', until: 'signOut' })
