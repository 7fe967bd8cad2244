import { dialogs, withLoading } from '@/platform'
import { deviceId } from '@/scan'
import { codedPieces, countedPlaces, ownPieces, type CountedPlace } from '../counts/sentLines'
import { lastSubmission } from '../counts/submissionCopy'
import type { Order } from '../order'
import { notCounted, submittedLines, vanishedPieces, type SubmittedLine } from './submittedLines'

/**
 * The places that were never submitted from here, for the user to decide about. Where submitted ones have changed since, the
 * action is refused.
 */
export async function placesNotSent({ header, t }: Order, action: string) {
  const { billCode } = header
  const [places, last] = await Promise.all([countedPlaces(billCode), lastSubmission(billCode)])
  if (!last?.isOpen && !places.some((place) => place.isSent && place.isChanged))
    return places.filter((place) => !place.isSent && place.newQty)
  await dialogs.alert(t('stocktakingOrderTips10', '数据尚未提交，不能{0}!', action))
  return undefined
}

/** Pieces that others have submitted: the lines of this device don't show them. */
async function othersPieces(there: SubmittedLine[], own: Map<number, number>) {
  const sum = (values: Iterable<unknown>) => [...values].reduce((total: number, qty) => total + Number(qty), 0)
  const device = await deviceId()
  const outside = sum(there.filter((line) => !line.locationCode).map(({ firstQty }) => firstQty)) - sum(own.values())
  const zones = there.filter(({ locationCode }) => locationCode && !locationCode.endsWith(`-${device}`))
  return Math.max(outside, 0) + sum(zones.map(({ firstQty }) => firstQty))
}

/** Pieces of this device's zones that their lines lack: their codes stand in another zone, and count there. */
async function countedInOtherZones(there: SubmittedLine[], billCode: string) {
  const device = await deviceId()
  const lines = there
    .filter(({ locationCode }) => locationCode?.endsWith(`-${device}`))
    .map((line) => ({ ...line, locationCode: '' }))
  const taken = [...(await codedPieces(billCode))]
  return vanishedPieces(lines, new Map(taken.filter(([id]) => lines.some(({ skuId }) => Number(skuId) === id)))).pieces
}

/** Zones that colleagues have opened again: what they correct there is still on their devices. */
async function zonesReopened(there: SubmittedLine[]) {
  const device = await deviceId()
  const open = there.filter(
    ({ locationCode, firstLockingStatus }) =>
      locationCode && !locationCode.endsWith(`-${device}`) && String(firstLockingStatus) === '0',
  )
  const names = open.map(({ locationCode, zoningName, firstLockingPersonnel }) =>
    [zoningName || locationCode, firstLockingPersonnel && `（${firstLockingPersonnel}）`].filter(Boolean).join(''),
  )
  return [...new Set(names)]
}

/** Names what would be lost with the order, such as stock that nobody has counted, and what its user can't see here. */
export async function isAllCounted(order: Order, unsent: CountedPlace[], action: string) {
  const { t } = order
  const [there, own] = await withLoading(t('loading', '加载中'), () =>
    Promise.all([submittedLines({ ...order.header, id: order.id }), ownPieces(order.header.billCode)]),
  )
  const [missing, vanished] = [notCounted(there), vanishedPieces(there, own)]
  const others = order.isElsewhere ? 0 : await othersPieces(there, own)
  const twice = order.header.zoning ? await countedInOtherZones(there, order.header.billCode) : 0
  const reopened = order.header.zoning ? await zonesReopened(there) : []
  const zones = unsent.map(({ locationCode }) => locationCode).filter(Boolean)
  const losses = [
    unsent.length > 0 &&
      t(
        'countsNotSubmitted',
        '本机有 {0} 件盘点数据没有提交。',
        unsent.reduce((sum, place) => sum + place.newQty, 0),
      ) + (zones.length ? t('zonesNotSubmitted', '所在分区: {0}', zones.join('、')) : ''),
    vanished.pieces > 0 &&
      t(
        'countsVanished',
        '本机提交过的 {0} 款 {1} 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。',
        vanished.skus,
        vanished.pieces,
      ),
    twice > 0 &&
      t('countedInTwoZones', '本机分区中有 {0} 件没有计入：它们的唯一码已在其他分区录入，请核对是哪个分区的。', twice),
    reopened.length > 0 &&
      t('zonesReopened', '同事解冻了分区 {0}，可能还在修改：现在{1}的是修改前的数量。', reopened.join('、'), action),
    others > 0 && t('countsOfOthers', '同事在其他设备上提交了 {0} 件，本机的明细里没有，会一起{1}。', others, action),
    missing.lines > 0 &&
      t(
        'stockNotCounted',
        '有库存的商品中，{0} 款 {1} 件盘点数为 0 或还没有盘点。生效后库存变为 0，包括同事没提交的，和另开单盘的。',
        missing.lines,
        missing.pieces,
      ),
  ].filter(Boolean)
  if (!losses.length) return true
  return dialogs.confirm({
    title: t('Tips', '提示'),
    content: losses.join('\n'),
    confirmText: t('allTheSame', '仍然{0}', action),
    cancelText: t('goBackToCount', '返回盘点'),
  })
}
