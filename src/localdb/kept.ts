import { stored } from '@/platform'

/** The app's version when the database was last migrated; shown in reports for support. */
export const currentVersionCode = stored<string>('currentVersionCode', { in: 'local', until: 'removed' })
