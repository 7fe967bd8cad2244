import { call, rowsFrom, ServerError, withLists, type Translate } from '@/api'
import type { BillHeader, BillKind, LinePage, RecentBill } from '@/bills/bill'
import type { BillLine, LineChanges } from '@/bills/lines'
import { SET_BUTTONS, type Status } from '@/bills/review'
import { merge, type Fact } from '@/changes'
import { add, divide } from '@/common/posArithmetic'
import { GET_DAY, GetUTCDateStr, pick, serverTime, fullDayText, slashedNow } from '@/common'
import { useTillTexts } from '@/pos/counter'
import { kept, type Scope } from '@/store'
import type { Brand } from './kept'
import { specOf, type GroupLine } from './terms'

/** The `RouteName` with which each of the two lists asks for its applications. */
export const listedAs = { till: 'groupPurchase', office: 'grouppurchaseReport' }
export type PlaceKey = keyof typeof listedAs

/** The two kinds of agreement with a group: a total amount at one discount, or goods with a price each. */
export const restrictTypes = { amount: 1, goods: 2 }

export interface Application extends BillHeader {
  customer: string
  manualCode: string
  ouId: number | ''
  ouName: string
  shopId: number | ''
  shopName: string
  restrictTypeId: number
  grouponAmount: number | string
  grouponDiscount: number | string
  /** The customer may come several times, between these days. */
  pickupMultipleEnabled: boolean
  pickupDateStart: string
  pickupDateEnd: string
  remark: string
  status: Status
  sdGrouponReqBrand: Brand[]
  /** The application as it was loaded: a save changes only what the user has changed since. */
  loaded?: Application
}

export const namesGoods = ({ restrictTypeId }: Pick<Application, 'restrictTypeId'>) =>
  Number(restrictTypeId) === restrictTypes.goods

const noPickup = { pickupMultipleEnabled: false, pickupDateStart: '', pickupDateEnd: '' }
/** The collection of the goods: once, or several times, at first within a week from today. */
export const pickup = (isMultiple: boolean) =>
  isMultiple
    ? {
        pickupMultipleEnabled: true,
        pickupDateStart: GetUTCDateStr(serverTime(), 'start'),
        pickupDateEnd: GetUTCDateStr(GET_DAY(7), 'end'),
      }
    : noPickup

/** A kind of agreement. All fields that only one kind has are still empty. */
export const ownTerms = (restrictTypeId: number) => ({
  restrictTypeId,
  grouponAmount: '',
  grouponDiscount: '',
  ...noPickup,
})

function newHeader({ ouId, ouName, shop, isCustomer }: Scope): Application {
  // Users who work for several organisations choose the one of this application.
  const isOpen = kept.USER_INFO.get()?.versionType === 1 && !shop && !isCustomer
  return {
    id: 0,
    billCode: '',
    customer: '',
    manualCode: '',
    ouId: isOpen ? '' : ouId,
    ouName: isOpen ? '' : ouName,
    shopId: shop?.id ?? '',
    shopName: shop?.name ?? '',
    ...ownTerms(restrictTypes.amount),
    remark: '',
    status: '',
    sdGrouponReqBrand: [],
  }
}

/** The message for the first field that an application lacks, in the order of its page. */
function headFault(header: Application, t: Translate) {
  if (!header.ouId) return t('PleaseBusinessOu', '请填写业务组织！')
  if (!header.shopId) return t('PleaseShop', '请填写店铺！')
  if (!header.customer.trim()) return t('PleaseEnterCustomerInformation', '请填写客户信息！')
  if (!header.sdGrouponReqBrand.length) return t('PleaseBrand', '请填写品牌信息！')
  if (namesGoods(header)) return undefined
  if (!Number(header.grouponAmount)) return t('PleaseEnterGroupAmount', '请填写团队金额！')
  return Number(header.grouponDiscount) ? undefined : t('PleaseEnterGroupDiscount', '请填写团队折扣！')
}

const api = (method: string) => `SdGrouponReq/${method}`

/**
 * The price of one piece. If a line was saved with a new application, the service's field for the price holds the
 * amount of the whole line.
 */
const priceOfPiece = ({ qty, payamount, payPrice }: BillLine) =>
  Number(qty) ? divide(Number(payamount), Number(qty)) : payPrice

/** All lines, ten at a time: the page's totals need them all. */
async function fetchLines(grouponReqId: number): Promise<LinePage> {
  const items: BillLine[] = []
  for (;;) {
    const page = await call.post<{ items: GroupLine[] | null; totalCount: number }>(
      'retailPort',
      api('GetReqProductDetail'),
      { MaxResultCount: 10, SkipCount: items.length, sorting: '', grouponReqId },
    )
    items.push(
      ...(page.items ?? []).map((line) => ({
        ...line,
        payPrice: priceOfPiece(line),
        barcode: String(line.barCode ?? ''),
        specValueName: specOf(line.skuSpecValue, line.productProperty),
      })),
    )
    if (!page.items?.length || items.length >= page.totalCount) break
  }
  return {
    items,
    totalCount: items.length,
    totalQty: items.reduce((sum, { qty }) => add(sum, Number(qty)), 0),
  }
}

async function fetchRecent(place: PlaceKey, { ouId, shopId }: Application, since: Date): Promise<RecentBill[]> {
  const items = rowsFrom<RecentBill & { customer: string; billDate: string }>(
    await call.post('retailPort', api('GetAll'), {
      RouteName: listedAs[place],
      ouId: [ouId],
      shopId: [shopId],
      created_Time_Start: since,
      created_Time_End: GET_DAY(0, 'end'),
      SkipCount: 0,
      MaxResultCount: 50,
    }),
  )
  return items.map((row) => ({ ...row, createdTime: row.createdTime ?? row.billDate, text: row.customer }))
}

const groupId = () => kept.USER_INFO.get()?.groupId ?? 0

/** A line as it is saved. For a new line, the service stores the amount in the price field. */
function sentLine(line: GroupLine, ouId: unknown) {
  const { id, payPrice, payamount } = line
  const idsAndPrice = id
    ? { id, grouponReqId: line.grouponReqId, groupId: line.groupId, payPrice }
    : { id: 0, grouponReqId: 0, groupId: groupId(), payPrice: payamount }
  return {
    ...idsAndPrice,
    ...pick(line, ['payamount', 'productId', 'productCode', 'productName', 'qty', 'retailPrice', 'skuId']),
    discount: line.discount || 0,
    ouId,
    productProperty: line.productProperty ?? '',
  }
}

/** A single line that is added to a saved application. */
const addedLine = (line: GroupLine, grouponReqId: number) => ({
  ...pick(line, ['brandId', 'discount', 'payPrice', 'payamount', 'productCode', 'productName', 'qty']),
  ...pick(line, ['remark', 'retailPrice', 'skuCode', 'skuId', 'skuName']),
  grouponReqId,
  id: 0,
  isDeleted: false,
  productProperty: line.productProperty ?? '',
})

function saveRequest(header: Application, lines: BillLine[]) {
  const {
    id,
    billCode,
    customer,
    manualCode,
    ouId,
    shopId,
    restrictTypeId,
    grouponAmount,
    grouponDiscount,
    pickupMultipleEnabled,
    pickupDateStart,
    pickupDateEnd,
    status,
  } = header
  return {
    id,
    sdGrouponReq: {
      id,
      groupId: groupId(),
      billCode,
      customer,
      manualCode,
      billDate: slashedNow(),
      ouId,
      payTypeId: 0,
      shopId,
      restrictTypeId,
      grouponAmount: Number(grouponAmount) || 0,
      grouponDiscount: Number(grouponDiscount) || 0,
      unityDiscount: 0,
      remark: (header.remark ?? '').slice(0, 200),
      status: status || 0,
      ...(pickupMultipleEnabled ? { pickupMultipleEnabled, pickupDateStart, pickupDateEnd } : noPickup),
    },
    sdGrouponReqDtls: namesGoods(header) ? lines.map((line) => sentLine(line, ouId)) : [],
    sdGrouponReqBrand: header.sdGrouponReqBrand.map(({ brandId }) => ({
      brandId: Number(brandId),
      groupId: groupId(),
      grouponReqId: id,
      id: 0,
    })),
  }
}

/** Fields that are saved together: one user's discount must not apply to an amount that another user has agreed on. */
const together = [
  ['restrictTypeId', 'grouponAmount', 'grouponDiscount'],
  ['pickupMultipleEnabled', 'pickupDateStart', 'pickupDateEnd'],
]

/** The brands in one format, however they were chosen, so that they can be compared. */
const brandsOf = ({ sdGrouponReqBrand }: Pick<Application, 'sdGrouponReqBrand'>): Brand[] =>
  sdGrouponReqBrand.map(({ brandId, brandName }) => ({ brandId: Number(brandId), brandName }))

async function fetchHeader(id: number): Promise<Application> {
  const found = withLists(await call.get<Application>('retailPort', api('Gets'), { id }), 'sdGrouponReqBrand')
  const header = {
    ...found,
    createdTime: found.createdTime ?? (found.billDate && String(found.billDate)),
    customer: found.customer ?? '',
    restrictTypeId: Number(found.restrictTypeId),
    sdGrouponReqBrand: brandsOf(found),
  }
  return { ...header, loaded: header }
}

/** The user's changes to the head, applied to what colleagues have saved meanwhile. */
async function mergeHeader({ loaded, ...header }: Application) {
  const { loaded: _loaded, ...savedHeader } = await fetchHeader(header.id)
  const { record, conflicts } = merge<Application>(
    loaded ?? savedHeader,
    { ...header, sdGrouponReqBrand: brandsOf(header) },
    savedHeader,
    together,
  )
  if (conflicts.length) throw new ServerError(useTillTexts()('changedByBoth', '别人也修改了这些内容'))
  return record
}

function alsoShown(header: Application, t: Translate): Fact[] {
  const fact = (key: string, label: string, value: unknown) => ({ key, label, text: String(value ?? '') })
  const { pickupMultipleEnabled: isMultiple, pickupDateStart, pickupDateEnd } = header
  return [
    fact('customer', t('Client', '客户'), header.customer),
    fact(
      'sdGrouponReqBrand',
      t('Brand', '品牌'),
      header.sdGrouponReqBrand.map(({ brandName, brandId }) => brandName ?? brandId).join('、'),
    ),
    fact(
      'restrictTypeId',
      t('agreedOn', '约定方式'),
      namesGoods(header) ? t('goodsAgreed', '明细约束') : t('amountAgreed', '金额约束'),
    ),
    fact('grouponAmount', t('grouponAmount', '团队金额'), header.grouponAmount),
    fact('grouponDiscount', t('discount', '折扣'), header.grouponDiscount),
    fact(
      'pickupDateStart',
      t('pickupPeriod', '提货时间'),
      isMultiple ? [pickupDateStart, pickupDateEnd].map(fullDayText).join(' – ') : '',
    ),
  ]
}

/**
 * A new application is saved whole. Later its lines are added and removed by calls of their own, and a save sends the
 * header with the changed lines.
 */
async function save(header: Application, { add = [], del = [], upd = [], way }: LineChanges, lines: BillLine[]) {
  const { id } = header
  if (!id) return { id: Number(await call.post('retailPort', api('Creates'), saveRequest(header, lines))) }
  if (add.length)
    await call.post('retailPort', api('SaveReqProductDtl'), {
      grouponReqId: id,
      sdGrouponReqDtl: add.map((line) => addedLine(line, id)),
    })
  if (del.length)
    await call.post('retailPort', api('BatchDeleteReqProductDetail'), {
      grouponReqId: id,
      dtlIds: del.map((line) => line.id),
    })
  if (!way) await call.post('retailPort', api('Updates'), saveRequest(await mergeHeader(header), upd))
  return { id }
}

/** How exact prices and quantities are written. */
export const applicationParameters = { Sys0001: '0', Sys0002: '2', Sys0004: '2', Sys0006: '2', Sys0011: '6' }

export const applicationKind = (scope: Scope, place: PlaceKey): BillKind<Application> => ({
  pageKey: 'groupPurchase',
  service: 'retailPort',
  texts: 'MPOS',
  qtyKey: 'qty',
  hasCodes: false,
  amountKey: 'payamount',
  parameters: { own: {}, bill: applicationParameters, ouOf: (header) => header.ouId },
  newHeader: () => newHeader(scope),
  statusOf: (header) => header.status,
  creatorOf: (header) => header.createrId,
  fetchHeader,
  alsoShown,
  fetchLines,
  recent: (header, since) => fetchRecent(place, header, since),
  savedWhole: {
    merge(line, row) {
      const qty = add(Number(line.qty), Number(row.qty))
      const payamount = add(Number(line.payamount), Number(row.payamount))
      return { ...line, qty, payamount, payPrice: priceOfPiece({ ...line, qty, payamount }) }
    },
  },
  check: (header, _lines, t) => headFault(header, t),
  save,
  // An application that has taken effect can't be taken back.
  buttonsFor: (status) => SET_BUTTONS(status).filter(({ event }) => event !== 'antiAudit'),
})
