import { inventoryKinds } from './inventoryKinds'
import type { ScanKind } from './kind'
import { purchaseKinds } from './purchaseKinds'
import { saleKinds } from './saleKinds'

/** The names under which the device stores each kind of work. */
export type ScanKindName = ScanKind['work']

/** All kinds of bills that are scanned. Whatever tells one kind of work from another stands here, as data. */
export const kinds: Record<ScanKindName, ScanKind> = { ...purchaseKinds, ...inventoryKinds, ...saleKinds }
