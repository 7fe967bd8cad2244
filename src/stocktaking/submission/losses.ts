import { scanPageOf } from '@/bills/goods'
import { FLOAT_CALC } from '@/common'
import { countedScans, selectInformation } from '@/localdb'
import { dialogs, withLoading } from '@/platform'
import { findUncountedCodes, deviceId } from '@/scan'
import { codedPieces, countedPlaces, ownPieces, unsentPieces, type CountedPlace } from '../counts/sentLines'
import { lastSubmission } from '../counts/submissionCopy'
import { byZones, type Order } from '../order'
import { notCounted, submittedLines, submittedQty, vanishedPieces, type SubmittedLine } from './submittedLines'

/** An app that was killed may have shown pieces that it couldn't store any more. Their scan page counts them when it opens. */
export async function uncounted({ header, t }: Order, zones: string[]) {
  const nameOf = (zone: string) => scanPageOf(`${header.billCode}/${zone}`)
  const codesLeft = await findUncountedCodes(zones.map(nameOf), countedScans)
  const zone = zones.find((place) => nameOf(place) === codesLeft?.name)
  if (codesLeft && zone)
    return t('codesLeftInZone', '分区{0}还有 {1} 个条码没有计入，请先打开它的扫描页', zone, codesLeft.count)
  return codesLeft && t('codesLeftToCount', '还有 {0} 个条码没有计入，请先打开扫描页', codesLeft.count)
}

/** The places that have a scan page in this order: its zones, or the lines outside. */
async function placesToScan({ header: { billCode }, mode }: Order) {
  if (mode !== byZones) return ['']
  return (await selectInformation('stocktakingZoneRecord', { billCode })).map(({ locationCode }) => locationCode)
}

/**
 * The places that were never submitted from this device. The user decides about these. The action is refused if
 * submitted places have changed since their submission, or if a scan page still has pieces that this user may count.
 */
export async function placesNotSent(order: Order, action: string) {
  const { billCode } = order.header
  const [places, last] = await Promise.all([countedPlaces(billCode), lastSubmission(billCode)])
  const isChanged = last?.isOpen || places.some((place) => place.isSent && place.isChanged)
  const fault = isChanged
    ? order.t('stocktakingOrderTips10', '数据尚未提交，不能{0}!', action)
    : order.isModifiable && (await uncounted(order, await placesToScan(order)))
  if (!fault) return places.filter((place) => !place.isSent && place.newQty)
  await dialogs.alert(fault)
  return undefined
}

/** Pieces that other devices have submitted. The lines of this device don't show them. */
async function othersPieces(backEndLines: SubmittedLine[], ownQtyBySku: Map<number, number>) {
  const sum = (values: Iterable<unknown>) =>
    [...values].reduce((total: number, qty) => FLOAT_CALC.add(total, Number(qty)), 0)
  const device = await deviceId()
  const outsideSurplus = FLOAT_CALC.subtract(
    sum(backEndLines.filter((line) => !line.locationCode).map(({ firstQty }) => firstQty)),
    sum(ownQtyBySku.values()),
  )
  const othersZoneLines = backEndLines.filter(
    ({ locationCode }) => locationCode && !locationCode.endsWith(`-${device}`),
  )
  return Math.max(outsideSurplus, 0) + sum(othersZoneLines.map(({ firstQty }) => firstQty))
}

/** Pieces that are missing from the lines of this device's zones, since their codes were counted in another zone. */
async function countedInOtherZones(backEndLines: SubmittedLine[], billCode: string) {
  const device = await deviceId()
  const lines = backEndLines
    .filter(({ locationCode }) => locationCode?.endsWith(`-${device}`))
    .map((line) => ({ ...line, locationCode: '' }))
  const codedSkus = [...(await codedPieces(billCode))]
  return vanishedPieces(lines, new Map(codedSkus.filter(([id]) => lines.some(({ skuId }) => Number(skuId) === id))))
    .pieces
}

/** Zones that colleagues have opened again. Their corrections are still only on the colleagues' devices. */
async function zonesReopened(backEndLines: SubmittedLine[]) {
  const device = await deviceId()
  const openLines = backEndLines.filter(
    ({ locationCode, firstLockingStatus }) =>
      locationCode && !locationCode.endsWith(`-${device}`) && String(firstLockingStatus) === '0',
  )
  const names = openLines.map(({ locationCode, zoningName, firstLockingPersonnel }) =>
    [zoningName || locationCode, firstLockingPersonnel && `（${firstLockingPersonnel}）`].filter(Boolean).join(''),
  )
  return [...new Set(names)]
}

/** Zones that several devices have submitted under one name, each with its pieces. */
function zonesOfSeveral(backEndLines: SubmittedLine[]) {
  const zones = new Map<string, Map<string, number>>()
  for (const { locationCode, zoningName, firstQty } of backEndLines) {
    if (!locationCode || !Number(firstQty)) continue
    const name = String(zoningName || locationCode).toUpperCase()
    const devices = zones.get(name) ?? new Map<string, number>()
    zones.set(name, devices.set(locationCode, FLOAT_CALC.add(devices.get(locationCode) ?? 0, Number(firstQty))))
  }
  return [...zones]
    .filter(([, { size }]) => size > 1)
    .map(([name, devices]) => ({ name, pieces: [...devices.values()] }))
}

/** Names the pieces that are lost when an order is deleted or restarted, and whether some exist only on this device. */
export async function describePiecesToClear({ id, header, t }: Order) {
  const { billCode, zoning } = header
  const [unsent, ...sums] = await withLoading(t('loading', '加载中'), () =>
    Promise.all([
      // An order whose lines can't be read here is deleted all the same.
      unsentPieces(billCode).catch(() => 0),
      ...(zoning ? [false, true] : [false]).map((inZones) => submittedQty(id, inZones)),
    ]),
  )
  const submitted = sums.reduce((sum, qty) => sum + qty, 0)
  const texts = [
    submitted > 0 && t('submittedWillGo', '各设备已提交的 {0} 件盘点数据会被清除，包括同事的。', submitted),
    unsent > 0 && t('unsentWillGo', '本机还没有提交的 {0} 件也会清除，无法恢复。', unsent),
  ].filter((text) => text !== false)
  return { texts, isLost: unsent > 0 }
}

/**
 * Tells the user what would be lost with the order, such as stock that nobody has counted, and pieces that this device
 * doesn't show.
 */
export async function confirmLosses(order: Order, unsentPlaces: CountedPlace[], action: string) {
  const { t } = order
  const [backEndLines, ownQtyBySku] = await withLoading(t('loading', '加载中'), () =>
    Promise.all([submittedLines({ ...order.header, id: order.id }), ownPieces(order.header.billCode)]),
  )
  const [uncountedGoods, vanished] = [notCounted(backEndLines), vanishedPieces(backEndLines, ownQtyBySku)]
  const unlistedQty = order.isElsewhere ? 0 : await othersPieces(backEndLines, ownQtyBySku)
  const qtyInOtherZones = order.header.zoning ? await countedInOtherZones(backEndLines, order.header.billCode) : 0
  const reopenedZones = order.header.zoning ? await zonesReopened(backEndLines) : []
  const zones = unsentPlaces.map(({ locationCode }) => locationCode).filter(Boolean)
  const losses = [
    unsentPlaces.length > 0 &&
      t(
        'countsNotSubmitted',
        '本机有 {0} 件盘点数据没有提交。',
        unsentPlaces.reduce((sum, place) => sum + place.newQty, 0),
      ) + (zones.length ? t('zonesNotSubmitted', '所在分区: {0}', zones.join('、')) : ''),
    vanished.pieces > 0 &&
      t(
        'countsVanished',
        '本机提交过的 {0} 款 {1} 件已不在单据里，可能有人重新加载了商品，或覆盖了它们。',
        vanished.skus,
        vanished.pieces,
      ),
    qtyInOtherZones > 0 &&
      t(
        'countedInTwoZones',
        '本机分区中有 {0} 件没有计入：它们的唯一码已在其他分区录入，请核对是哪个分区的。',
        qtyInOtherZones,
      ),
    reopenedZones.length > 0 &&
      t(
        'zonesReopened',
        '同事解冻了分区 {0}，可能还在修改：现在{1}的是修改前的数量。',
        reopenedZones.join('、'),
        action,
      ),
    unlistedQty > 0 &&
      t('countsOfOthers', '同事在其他设备上提交了 {0} 件，本机的明细里没有，会一起{1}。', unlistedQty, action),
    uncountedGoods.lines > 0 &&
      t(
        'stockNotCounted',
        '有库存的商品中，{0} 款 {1} 件盘点数为 0 或还没有盘点。生效后库存变为 0，包括同事没提交的，和另开单盘的。',
        uncountedGoods.lines,
        uncountedGoods.pieces,
      ),
    // Listed last, since there may be dozens.
    ...(order.header.zoning ? zonesOfSeveral(backEndLines) : []).map(({ name, pieces }) =>
      t(
        'zoneOfSeveral',
        '分区 {0} 来自 {1} 台设备：{2}，会加在一起。',
        name,
        pieces.length,
        pieces.map((qty) => `${qty} ${t('piece', '件')}`).join('、'),
      ),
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
