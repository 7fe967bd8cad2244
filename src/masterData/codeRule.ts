import { stored } from '@/platform'

/** The menu entry from which a record is opened: the back end may have a rule there that makes the codes. */
export const codeRuleRoute = stored<string>('isLimitCodeRouter', { in: 'session', until: 'signOut' })
