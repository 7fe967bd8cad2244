import { demoBill } from '../bills/demo'
import { billsOf } from '../engine/bills'
import type { Bill, BillKind } from '../engine/kind'
import { among, fitting, from, like, newestFirst, until } from '../engine/list'
import { take } from '../engine/review'
import { ownBill, ownBills } from '../engine/ownership'
import { deleteOf, save } from '../engine/save'
import { refuse, type Fields, type Method, type Request } from '../service'
import { openShops, type Opening } from '../masterData/approvals'
import type { World } from '../world'
import { checkedBy, mustBeOwnOu, numbered, ofWriter, withoutLines } from './answers'

/** A store that is about to open. The application is finished when a shop with its name exists. */
const newStore: BillKind = {
  file: 'newStores',
  prefix: 'YK',
  pageKey: 'PreOpeningShop',
  status: 'status',
  ...withoutLines,
  whose: ofWriter,
  header: {
    ouId: 0,
    ouName: '',
    preShopName: '',
    preShopFullName: '',
    preShopWorkPropertyId: 0,
    preShopWorkPropertyName: '',
    adAreaId: 0,
    adAreaName: '',
    preShopAddress: '',
    sellingAreaSize: '',
    preOpeningDate: '',
    manager: '',
    mobile: '',
    opAreaId: 0,
    opAreaName: '',
    customerSupplierId: 0,
    customer: '',
    properties: [],
    attachments: [],
  },
  check(bill, world) {
    if (!bill.preShopName) refuse('请填写店铺名称')
    if (
      billsOf(world, newStore).some(
        (other) => other.id !== bill.id && other.preShopName === bill.preShopName && other.status < 5,
      )
    )
      refuse(`${bill.preShopName} 已在申请中`)
  },
  demo: (world) =>
    demo.map(([status, daysAgo, preShopName, preShopAddress]) =>
      demoBill(world, newStore, {
        daysAgo,
        userCode: 'area',
        goods: [],
        header: {
          status,
          ouId: 3,
          ouName: '示范零售',
          preShopName,
          preShopFullName: `示范零售${preShopName}`,
          preShopWorkPropertyName: '自营',
          adAreaId: 330106,
          adAreaName: '浙江省杭州市西湖区',
          preShopAddress,
          sellingAreaSize: 160,
          preOpeningDate: '2027-03-01T00:00:00.000Z',
          manager: '王强',
          mobile: '13800138003',
          opAreaId: 11,
          opAreaName: '浙江省',
          properties: [{ propertyValueCode: 'FoodBusinessLicensenumber', propertyValueName: 'JY13301060012345' }],
        },
      }),
    ),
}
const demo: [status: number, daysAgo: number, name: string, address: string][] = [
  [0, 1, '文三路店', '文三路 259 号'],
  [4, 4, '城西店', '古墩路 701 号'],
  [4, 6, '滨江店', '江南大道 228 号'],
]

function view(bill: Bill, world: World) {
  const {
    lines: _lines,
    moved: _moved,
    properties: _properties,
    attachments: _files,
    reviewLog: _log,
    ...shownFields
  } = bill
  const businessStatus = bill.status === 4 && world.shops.some(({ shopName }) => shopName === bill.preShopName) ? 4 : 0
  return {
    ...shownFields,
    checker: bill.auditBy ?? '',
    ouId: Number(bill.ouId),
    preShopName: String(bill.preShopName),
    preShopCode: `YK${bill.id}`,
    businessStatus,
    businessStatuses: businessStatus,
  }
}
/** A passed application becomes a shop. */
export const storeOpening: Opening = {
  kind: newStore,
  onlySent: true,
  shopOf: (bill) => ({
    shopName: String(bill.preShopName),
    shopCode: `YK${bill.id}`,
    shopFullname: bill.preShopFullName,
    shopWorkPropertyid: Number(bill.preShopWorkPropertyId) || 0,
    customerSupplierId: Number(bill.customerSupplierId) || 0,
    shopAddress: bill.preShopAddress,
    openingDate: bill.preOpeningDate,
    ...Object.fromEntries(
      ['opAreaId', 'adAreaId', 'sellingAreaSize', 'manager', 'mobile'].map((field) => [field, bill[field]]),
    ),
  }),
}
const findApplication = (request: Request, id: unknown) => {
  openShops(request, storeOpening)
  return ownBill(request, newStore, id)
}

export const found: Method = (request) => {
  const { input, world } = request
  openShops(request, storeOpening)
  const rules = {
    ouIds: among('ouId'),
    opAreaIds: among('opAreaId'),
    preShopIds: among('id'),
    creatorIds: among('createrId'),
    statuses: among('status'),
    businessStatuses: among('businessStatus'),
    startTime: from('createdTime'),
    endTime: until('createdTime'),
    preShopName: like('preShopName'),
    preShopCode: like('preShopCode'),
    billCode: like('billCode'),
    checkIds: checkedBy(world),
  }
  const rows = ownBills(request, newStore).map((bill) => view(bill, world))
  return numbered(newestFirst(fitting(rows, input, rules)), input)
}

export const detail: Method = (request) => {
  const bill = findApplication(request, request.input.id)
  return {
    preShopInfoVo: view(bill, request.world),
    properties: bill.properties,
    attachments: bill.attachments.map((file: Fields, index: number) => ({ ...file, id: index + 1 })),
  }
}

export const saved: Method = (request) => {
  const { preShopInfoVo, properties, attachments } = request.body as Record<string, Fields>
  mustBeOwnOu(request.user, preShopInfoVo.ouId)
  const id = Number(request.input.id) ? findApplication(request, request.input.id).id : undefined
  return { id: save({ ...request, input: { ...preShopInfoVo, properties, attachments, id } }, newStore).id }
}
export const send: Method = (request) => {
  const bill = findApplication(request, request.input.billCode)
  take('send', bill, newStore, request)
  bill.sentTime = new Date().toISOString()
}
export const remove: Method = (request) =>
  deleteOf(newStore)({ ...request, input: { id: findApplication(request, request.input.billCode).id } })
