import { stored } from '@/platform'
import type { Area } from './ranking'

/** The areas from which the guide can choose on the next page. */
export const areaArr = stored<Area[]>('areaArr', { in: 'session', until: 'signOut' })
