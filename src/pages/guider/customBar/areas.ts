import { stored } from '@/platform'
import type { Area } from './ranking'

/** The areas among which the next page lets her choose. */
export const areaArr = stored<Area[]>('areaArr', { in: 'session', until: 'signOut' })
