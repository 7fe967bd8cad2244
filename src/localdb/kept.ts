import { stored } from '@/platform'

/** The app's version when the database was last brought up to date; support reads it in reports. */
export const currentVersionCode = stored<string>('currentVersionCode', { in: 'local', until: 'removed' })
