import { inventoryKinds } from './inventoryKinds'
import type { ScanKind } from './kind'

export type ScanKindName = keyof typeof inventoryKinds

/** What is scanned. Whatever tells one kind of work from another stands here, as data. */
export const kinds: Record<ScanKindName, ScanKind> = { ...inventoryKinds }
