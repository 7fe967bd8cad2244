import { demoBill } from '../bills/demo'
import { billsOf, findBill } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { among, fitting, from, like, newestFirst, until } from '../engine/list'
import { take, type Step } from '../engine/review'
import { ownBill, ownBills } from '../engine/ownership'
import { deleteOf, save } from '../engine/save'
import { notifyChainListeners } from '../hub'
import { Refusal, refuse, type Fields, type Method, type Request } from '../service'
import type { World } from '../world'
import { catalogue } from '../world/catalogue'
import { mustBeOwnOu, ofWriter, withoutLines } from './answers'
import { applyPassedApplications } from '../masterData/approvals'
import { knownGoods } from './goodsKinds'
import { release } from './releasedGoods'

/** An organisation applies for goods: new ones (1), or some that the chain already has (0). */
const goodsApplication: BillKind = {
  file: 'goodsApplications',
  prefix: 'SP',
  pageKey: 'goodsProductApprove',
  status: 'status',
  ...withoutLines,
  whose: ofWriter,
  header: {
    ouId: 0,
    ouCode: '',
    brandId: 0,
    brandCode: '',
    brandName: '',
    unitId: 0,
    unitCode: '',
    unitName: '',
    categoryId: 0,
    categoryCode: '',
    productCode: '',
    productName: '',
    barcode: '',
    operationId: 1,
    productId: 0,
    remark: '',
    retailPrice: '',
    kindId: 0,
    kindName: '',
    itemId: 0,
    itemName: '',
    seriesId: 0,
    seriesName: '',
    categoryAliasId: 0,
    categoryAlias: '',
    basGoodsKindId: 0,
    specs: [],
    propertys: [],
  },
  check(bill, world) {
    const { productId, productCode, productName, operationId, ouId } = bill
    if (!ouId) refuse('请选择提交组织')
    if (!productCode || !productName) refuse('商品编码和名称不能为空')
    const existingSku = catalogue(world).skus.find((sku) => sku.productId === Number(productId))
    if (Number(operationId) === 0 && !existingSku?.status) refuse(`${productName} 已停用，不能申请`)
    if (Number(operationId) === 1 && knownGoods(world, productCode)) refuse(`商品编码 ${productCode} 已存在`)
    const twin = billsOf(world, goodsApplication).find(
      (other) =>
        other.id !== bill.id &&
        other.productCode === productCode &&
        Number(other.ouId) === Number(ouId) &&
        other.status < 4,
    )
    if (twin) refuse(`${productName} 已在申请中，单号 ${twin.billCode}`)
  },
  afterStatusChange(bill) {
    if (bill.status === 1) bill.sentTime = new Date().toISOString()
  },
  demo: (world) =>
    (
      [
        [9, 0, 3],
        [30, 4, 2],
      ] as const
    ).map(([article, status, daysAgo]) =>
      demoBill(world, goodsApplication, {
        daysAgo,
        userCode: 'area',
        goods: [],
        header: {
          ...fromKnown(world, catalogue(world).skus[article].barcode),
          status,
          ouId: 3,
          ouCode: 'OU3',
          operationId: 0,
        },
      }),
    ),
}

function fromKnown(world: World, code: string) {
  const { productId, qzUploadProductVo: goods, productPropertyNameVos: propertys } = knownGoods(world, code)!
  const { brand, unit, specs, category, ...fields } = goods
  return {
    ...fields,
    productId,
    propertys,
    specs,
    brandId: brand?.id,
    brandCode: brand?.brandCode,
    brandName: brand?.brandName,
    unitId: unit.id,
    unitCode: unit.unitCode,
    unitName: unit.unitName,
    categoryId: category?.id,
    categoryCode: category?.categoryCode,
  }
}

const statusNames = ['未送审', '已送审', '已审核', '已退审', '已生效', '已作废']
function view(
  { lines: _lines, moved: _moved, reviewLog: _log, sentTime: _sent, hasTakenEffect: _done, ...bill }: Bill,
  world: World,
): Fields & { createdTime: string } {
  const isKnown = catalogue(world).skus.some((sku) => sku.productCode === bill.productCode)
  return {
    ...bill,
    statusName: statusNames[bill.status],
    businessStatus: bill.status === 4 ? 4 : bill.status === 5 ? 3 : isKnown ? 2 : 1,
    ouName: world.group.ouName,
  }
}

/**
 * Puts goods on sale whose applications were passed in the meantime. Called when somebody opens the goods or their
 * applications.
 */
export const releaseGoods = (request: Request) =>
  applyPassedApplications(request, { kind: goodsApplication, apply: release, onlySent: true })

function findApplication(request: Request, id: unknown) {
  releaseGoods(request)
  return ownBill(request, goodsApplication, id)
}

const rules = {
  ouIds: among('ouId'),
  categoryAliasIds: among('categoryAliasId'),
  seriesIds: among('seriesId'),
  itemIds: among('itemId'),
  kindIds: among('kindId'),
  productCodes: among('productCode'),
  productName: like('productName'),
  statuses: among('status'),
  businessStatuses: among('businessStatus'),
  startTime: from('createdTime'),
  endTime: until('createdTime'),
}

export const found: Method = (request) => {
  const { input, world } = request
  releaseGoods(request)
  const rows = ownBills(request, goodsApplication).map((bill) => view(bill, world))
  // Here 0 is a value, not an empty field.
  const ofKind = ['', undefined, null].includes(input.operationId)
    ? rows
    : rows.filter(({ operationId }) => Number(operationId) === Number(input.operationId))
  const all = newestFirst(fitting(ofKind, input, rules))
  return { total: all.length, data: all }
}

function saveApplication(request: Request, fields: Fields, id?: number) {
  mustBeOwnOu(request.user, fields.ouId)
  return view(
    findBill(request.world, goodsApplication, save({ ...request, input: { ...fields, id } }, goodsApplication).id),
    request.world,
  )
}

/** Refused goods are listed with the reason. The others are saved all the same. */
export const addApplications: Method = (request) => {
  const basGoods: object[] = []
  const failedGoods: object[] = []
  for (const fields of request.body as Fields[]) {
    try {
      basGoods.push(saveApplication(request, fields))
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      failedGoods.push({ productCode: fields.productCode, regMsg: [error.message] })
    }
  }
  return { basGoods, failedGoods }
}
export const update: Method = (request) =>
  saveApplication(request, request.body as Fields, findApplication(request, request.input.id).id)

export const detail: Method = (request) => {
  const { propertys, specs } = findApplication(request, request.input.basGoodsId)
  return {
    basGoodsProperties: propertys.map((property: Fields) => ({ id: property.propertyValueId, ...property })),
    basGoodsSpecGroups: specs.flatMap(({ specCode, specValues }: Fields) =>
      (specValues as Fields[]).map((value, index) => ({ id: index + 1, specCode, ...value })),
    ),
  }
}

export const step =
  (name: Step): Method =>
  (request) =>
    take(name, findApplication(request, request.input.billCode), goodsApplication, request)

/** The result of each application is sent over the socket. */
export const sendApplications: Method = (request) => {
  const results = (request.body as Fields[]).map(({ billCode }) => {
    try {
      take('send', findApplication(request, billCode), goodsApplication, request)
      return { isError: false, message: '' }
    } catch (error) {
      return { isError: true, message: (error as Error).message }
    }
  })
  setTimeout(() => results.forEach((result) => notifyChainListeners(request, 'goodsProductApprove', result)), 300)
}

export const remove: Method = (request) =>
  deleteOf(goodsApplication)({ ...request, input: { id: findApplication(request, request.input.billCode).id } })
