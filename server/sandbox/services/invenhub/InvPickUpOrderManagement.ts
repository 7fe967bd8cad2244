import {
  boxOf,
  boxView,
  findPickUp,
  findOpenPickUp,
  packed,
  pickUpLine,
  pickUpView,
  refuseCodes,
} from '../../bills/pickUp'
import { next } from '../../engine/bills'
import { parameters } from '../../engine/parameters'
import { total } from '../../engine/views'
import { countedIn } from '../../scanJobs/counted'
import { paged, refuse, service, type Fields, ofChain } from '../../service'
import { catalogue } from '../../world/catalogue'

export default service(ofChain('ShopTools'), {
  GetByBillCode: ({ input, world }) => pickUpView(findPickUp(world, input.billCode)),

  /** Creates a box, or finds the one with this code. */
  CreatePickUpBoxCode({ input, world }) {
    const order = findOpenPickUp(world, input.pickUpOrderId)
    const requestedCode = String(input.boxCode ?? '').trim()
    const existingBox = order.boxes.find(({ boxCode }) => boxCode === requestedCode)
    if (existingBox) return { ...boxView(existingBox), isCreate: false }
    const boxCode = requestedCode || `${order.billCode}-${String(next(world, order.billCode)).padStart(2, '0')}`
    const box = { id: next(world, 'line', 70_001), boxCode, sealedBoxStatus: 1 as const, lines: [] }
    order.boxes.push(box)
    order.pickUpStatus = 2
    return { ...boxView(box), isCreate: true }
  },
  BoxPaging({ input, world }) {
    const { boxes } = findPickUp(world, input.id)
    return paged(
      boxes.filter(({ boxCode }) => !input.accurateBoxCode || boxCode === input.accurateBoxCode).map(boxView),
      input,
    )
  },
  QueryPickUpBoxDtl({ input, world }) {
    const order = findPickUp(world, input.id)
    const box = boxOf(order, input.boxIds[0])
    return {
      items: box.lines.map(({ skuId, pickUpQty, productUniqueCodes }) => ({
        ...pickUpLine(
          world,
          order.lines.find((line) => line.skuId === skuId)!,
        ),
        pickUpQty,
        productUniqueCodes,
        allPickUpQtyNotThis: packed(order, skuId, box),
      })),
    }
  },
  ProductPaging({ input, world }) {
    const order = findPickUp(world, input.id)
    const sku = catalogue(world).withCode(String(input.skuOrBarcode))
    const found = order.lines.filter(({ skuId }) => !input.skuOrBarcode || skuId === sku?.skuId)
    return {
      pagedResultDtoList: paged(
        found.map((line) => ({ ...pickUpLine(world, line), pickUpQty: packed(order, line.skuId) })),
        input,
      ),
    }
  },

  /** Seals a box with its lines. */
  CreatePickUpBoxDtl({ input, world }) {
    const order = findOpenPickUp(world, input.pickUpOrderId)
    const box = boxOf(order, input.id)
    if (box.sealedBoxStatus === 2) refuse('当前箱已封箱')
    const rows = input.boxDtlDtos as Fields[]
    const counted = rows.length ? countedIn(rows.map((row) => ({ ...row, qty: row.pickUpQty }))) : []
    const lines = counted.map(({ skuId, qty, codes }) => ({ skuId, pickUpQty: qty, productUniqueCodes: codes }))
    for (const { skuId } of lines) {
      const pickUpQty = total(
        lines.filter((line) => line.skuId === skuId),
        'pickUpQty',
      )
      const line = order.lines.find((other) => other.skuId === skuId) ?? refuse('拣货单明细不存在该商品')
      if (packed(order, skuId, box) + pickUpQty > line.qty)
        refuse(
          `${pickUpLine(world, line).productName} 的拣货数量大于来源数量，其他箱中已有 ${packed(order, skuId, box)} 件`,
        )
    }
    refuseCodes(order, box, lines)
    Object.assign(box, { lines, sealedBoxStatus: 2 })
  },
  ReBox({ input, world }) {
    Object.assign(boxOf(findOpenPickUp(world, input.pickUpOrderId), input.id), { lines: [], sealedBoxStatus: 1 })
  },
  DeleteBox({ input, world }) {
    const order = findOpenPickUp(world, input.pickUpOrderId)
    const box = boxOf(order, input.id)
    if (box.sealedBoxStatus === 2) refuse('当前箱已封箱，不能删除箱！')
    order.boxes = order.boxes.filter((other) => other !== box)
  },
  PackingComplete({ input, world }) {
    const order = findOpenPickUp(world, input.id)
    const missing = total(order.lines, 'qty') - packed(order)
    if (missing && parameters(world).KC0062 !== '1') refuse('已装箱数小于来源总数，不允许装箱完成！')
    order.boxes = order.boxes.filter(({ lines }) => lines.length)
    order.pickUpStatus = 3
  },
})
