import { findBill } from '../engine/bills'
import type { BillKind } from '../engine/kind'
import { refuse } from '../service'
import type { World } from '../world'
import { request } from './request'
import { stockcount } from './stockcount'
import { transferIn, transferOut } from './transfer'

/** Kinds by the numbers under which the checks know them. */
const kinds: Record<number, BillKind> = { 11: request, 12: transferIn, 13: transferOut, 20: stockcount }

export function billOfType(world: World, billType: unknown, id: unknown) {
  const kind = kinds[Number(billType)] ?? refuse('单据类型不存在')
  return { kind, bill: findBill(world, kind, id) }
}
