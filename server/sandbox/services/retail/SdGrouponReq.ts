import { groupKinds, groupPurchase } from '../../bills/groupPurchase'
import { wholeLists } from '../../bills/wholeOrder'
import { statusNames, type Bill, type Line } from '../../engine/kind'
import { rowsOf } from '../../engine/lines'
import { among, fitting, from, like, newestFirst, pageOf, until, usualRules } from '../../engine/list'
import { ownBill, ownBills } from '../../engine/ownership'
import { take, type Step } from '../../engine/review'
import { save } from '../../engine/save'
import { goodsOf, total } from '../../engine/views'
import { anyCase, Refusal, service, type Fields, type Method, type Request } from '../../service'
import type { World } from '../../world'
import { momentOf } from '../../world/clock'
import { brandBook } from '../../masterData/dictionaries'
import { pictureOf } from '../../world/goodsPictures'

/** An application as its list and its own page show it. */
function row(world: World, { lines, moved: _moved, reviewLog: _log, ...header }: Bill) {
  const shop = world.shops.find(({ id }) => id === Number(header.shopId))
  return {
    ...header,
    billDate: header.billDate ? new Date(momentOf(header.billDate)).toISOString() : header.createdTime,
    ouName: world.group.ouName,
    shopName: shop?.shopName ?? '',
    statusName: statusNames[header.status],
    restrictTypeName: groupKinds[header.restrictTypeId],
    productQty: total(lines, 'qty'),
    sdGrouponReqBrand: header.sdGrouponReqBrand.map(({ brandId }: Fields) => ({
      brandId,
      brandName: brandBook.rows(world).find(({ id }) => id === Number(brandId))?.brandName ?? '',
      grouponReqId: header.id,
    })),
  }
}

const lineRow =
  (world: World, { id: grouponReqId }: Bill) =>
  (line: Line) => {
    const { barCode, specName: skuSpecValue, ...goods } = goodsOf(world, line)
    return {
      ...goods,
      barCode,
      skuSpecValue,
      pictureUrl: pictureOf(goods.productId),
      ...line,
      grouponReqId,
      groupId: world.group.groupId,
    }
  }

/** Changes an application. Its lines have other names here than in bills. */
function write(
  request: Request,
  id: unknown,
  header: Fields,
  lines: Partial<Record<keyof typeof wholeLists, unknown>>,
) {
  const lineChanges = Object.fromEntries(
    Object.entries(lines).map(([what, rows]) => [wholeLists[what as keyof typeof wholeLists], rows]),
  )
  return save({ ...request, input: anyCase({ ...header, id: Number(id), ...lineChanges }) }, groupPurchase).id
}

const writeWhole: Method = (request) => {
  const { sdGrouponReq, sdGrouponReqDtls, sdGrouponReqBrand } = request.body as Fields
  const rows = rowsOf(sdGrouponReqDtls)
  const { status: _status, billCode: _code, ...header } = sdGrouponReq as Fields
  return write(
    request,
    request.input.id,
    { ...header, sdGrouponReqBrand },
    { create: rows.filter((line) => !Number(line.id)), update: rows.filter((line) => Number(line.id)) },
  )
}

/** A refused review is returned as a normal answer here. */
const review =
  (step: Step): Method =>
  (request) => {
    const [sentRow] = rowsOf(request.body).map(anyCase)
    try {
      take(step, ownBill(request, groupPurchase, sentRow.id), groupPurchase, { ...request, input: sentRow })
      return { succeeded: true, message: '' }
    } catch (error) {
      if (error instanceof Refusal) return { succeeded: false, message: error.message }
      throw error
    }
  }

export default service(['Report', 'MPOS'], {
  GetAll(request) {
    const { input, world } = request
    const isList = ['groupPurchase', 'grouppurchaseReport'].includes(input.routeName)
    const matchingBills = fitting(isList ? ownBills(request, groupPurchase) : [], input, {
      ...usualRules(world),
      ids: among('id'),
      ouId: among('ouId'),
      shopId: among('shopId'),
      customer: like('customer'),
      created_Time_Start: from('createdTime'),
      created_Time_End: until('createdTime'),
      effectTime_Start: from('auditTime'),
      effectTime_End: until('auditTime'),
    })
    // 0 means unsent applications.
    const listedBills =
      input.status === '' || input.status === undefined
        ? matchingBills
        : matchingBills.filter(({ status }) => status === Number(input.status))
    return pageOf(newestFirst(listedBills), input, (bill) => row(world, bill))
  },
  Gets: (request) => row(request.world, ownBill(request, groupPurchase, request.input.id)),
  GetReqProductDetail(request) {
    const { input, world } = request
    const bill = ownBill(request, groupPurchase, input.grouponReqId)
    return pageOf(bill.lines, input, lineRow(world, bill))
  },
  Creates: writeWhole,
  Updates: writeWhole,
  SaveReqProductDtl: (request) =>
    write(request, request.input.grouponReqId, {}, { create: (request.body as Fields).sdGrouponReqDtl }),
  BatchDeleteReqProductDetail: (request) =>
    write(request, request.input.grouponReqId, {}, { remove: request.input.dtlIds }),
  Send: review('send'),
  AntiSend: review('antiSend'),
  Audit: review('audit'),
  AntiAudit: review('retrieval'),
})
