import { next } from '../engine/bills'
import type { Bill } from '../engine/kind'
import { money } from '../engine/views'
import type { World } from '../world'
import { supplies } from '../world/shopEquipment'

/** 1 waits for the store, 2 passed, 3 rejected. */
export const versions = { open: 1, passed: 2, rejected: 3 }
/** Adds a design at once, since nobody works at the head office. */
export function design(world: World, bill: Bill) {
  const version = (bill.designs ??= []).length + 1
  bill.designs.push({
    id: next(world, 'design'),
    propMatReqId: bill.id,
    version,
    versionSeq: version,
    versionName: `v${version}.0`,
    status: versions.open,
    rejectionReason: '',
    remark: version === 1 ? '按问卷设计的首版' : '已按意见修改',
    createdTime: new Date().toISOString(),
  })
}
export function listProps(world: World, bill: Bill) {
  bill.lines = supplies
    .filter(({ productCode }) => ['DJ011', 'DJ013', 'DJ015', 'DJ016'].includes(productCode))
    .map(({ skuId, retailPrice }) => ({
      id: next(world, 'line', 70_001),
      skuId,
      batchNo: '',
      screenId: 0,
      screenName: '',
      reqQty: 2,
      payPrice: money(retailPrice * 0.6),
    }))
}
