import { call, serviceUrl } from '@/api'
import { orNothing } from '@/changes'
import { loadPlace, treeRow, trees } from '@/masterData'
import type { RecordRow } from '@/records'
import { kept } from '@/store'
import {
  addressOf,
  administrativeRow,
  applicantRow,
  type Application,
  type ApplicationKind,
  assumed,
  definitionsOf,
  dictTree,
  PropertiesRow,
  type PropertyValue,
  regionRow,
  valuesText,
} from '@/storeTerminal'
import BoundShops from './BoundShops.vue'

export interface BoundShop {
  custReqId: number
  shopId: number
  shopName: string
  openingDate?: string
  shopAddress: string
  id: number
}

/** A customer who wants to join the chain. */
export interface CustomerApplication extends Application {
  customerCode: string
  customerName: string
  custReqPropertys: PropertyValue[]
  custReqShops: BoundShop[]
  custReqAtts: object[]
}
type Row = RecordRow<CustomerApplication>
const always = () => true

interface Currency {
  id: number
  currencyName: string
}
const currencyOf = (OuId: number) =>
  orNothing(call.get<Currency | null>('basicPort', 'CurrencyManagement/GetCurrencyByOu', { OuId }))

/**
 * Loaded before a record is shown: whether head office asks for properties, which ones it requires, and the
 * organisation's currency.
 */
let hasProperties = false
let requireIdList: number[] = []
let ownCurrency: Currency | null = null

function propertyFault({ id, custReqPropertys, ...record }: CustomerApplication): [string, string] | undefined {
  if (!custReqPropertys.length && !id && !record['custReqPropertys.areConfirmed'])
    return ['pageToSaveItsProperties', '请前往完善资料页面保存其属性']
  const isEmpty = (propertyId: number) => {
    const code = custReqPropertys.find((value) => Number(value.propertyId) === propertyId)?.propertyValueCode
    return code === '' || code == null
  }
  return (hasProperties && !custReqPropertys.length) || requireIdList.some(isEmpty)
    ? ['dataCannotBeEmpty', '完善资料必填属性不能为空']
    : undefined
}

/** Another organisation settles in its own currency, and empties the customer's name. */
const organisationRow = applicantRow<CustomerApplication>() as Row & { kind: 'pick' }
const settlingRow: typeof organisationRow = {
  ...organisationRow,
  async take(choice, record) {
    const fields = await organisationRow.take(choice, record)
    const currency = await currencyOf(Number(fields.ouId))
    return { ...fields, currencyId: currency?.id ?? '', currencyName: currency?.currencyName ?? '' }
  },
}

const text = (label: [string, string], field: string, missing?: [string, string], more: object = {}): Row =>
  ({ kind: 'text', label, field, isRequired: () => !!missing, missing, ...more }) as Row

export const customerApplication: ApplicationKind<CustomerApplication> = {
  service: 'CustReqMagager',
  moduleUrl: 'customerApplication',
  title: ['customerApplication', '客户申请'],
  parts: ['reqConsignee'],
  mayHaveCodeRule: true,
  attachments: { field: 'custReqAtts', ownerField: 'custReqId', isRequired: true },
  blank: () => ({
    status: 0,
    ouId: Number(kept.ouId.get()),
    customerCode: '',
    customerName: '',
    opAreaId: 0,
    adAreaId: 0,
    contactWorkPropertyid: '',
    isGeneration: true,
    amountComputationMode: 1,
    amountComputationModeTValue: '结算价为准',
    customerClassid: '',
    customerClassName: '',
    currencyId: ownCurrency?.id ?? '',
    adAreaLevel1: '',
    adAreaLevel2: '',
    adAreaLevel3: '',
    completeAddress: '',
    manager: '',
    phone: '',
    currencyName: ownCurrency?.currencyName ?? '',
    contactWorkPropertyidTValue: '',
    opAreaName: '',
    ouName: kept.ouName.get() ?? '',
    reqConsignee: { adAreaLevel1: '', adAreaLevel2: '', adAreaLevel3: '' },
    custReqAtts: [],
    custReqPropertys: [],
    custReqShops: [],
    id: 0,
  }),
  async prepare() {
    const [definitions, currency] = await Promise.all([definitionsOf('customer'), currencyOf(Number(kept.ouId.get()))])
    hasProperties = !!definitions?.length
    requireIdList = (definitions ?? []).filter(({ required }) => required).map(({ id }) => id)
    ownCurrency = currency ?? null
  },
  async complete({ adAreaId, custReqShops, custReqPropertys }) {
    const place = await loadPlace('x', adAreaId)
    return {
      reqConsignee: Object.fromEntries(Object.entries(place).map(([field, name]) => [field.slice(2), name])),
      custReqPropertys: custReqPropertys ?? [],
      custReqShops: (custReqShops ?? []).map((shop) => ({
        ...shop,
        shopAddress: addressOf((shop as { areaFullPathName?: string }).areaFullPathName, shop.shopAddress),
      })),
    }
  },
  checksUntouched: true,
  nameOf: ({ customerName }) => customerName,
  alike: ({ customerName }) => ({ customerName }),
  rows: ({ hasCodeRule }) => [
    settlingRow,
    {
      kind: 'own',
      label: ['moreInfo', '完善资料'],
      field: 'custReqPropertys',
      view: PropertiesRow,
      props: () => ({ proType: 'customer' }),
      textOf: ({ custReqPropertys }) => valuesText(custReqPropertys),
      isRequired: always,
      // There may be no properties to fill in.
      mayWait: true,
      faultOf: propertyFault,
    },
    text(['customerCode', '客户编码'], 'customerCode', ['customerLanange1', '客户编码不能为空'], {
      isRequired: () => !hasCodeRule,
    }),
    text(['customerName', '客户名称'], 'customerName', ['CustomerNameCannotBeEmpty', '客户名称不能为空']),
    treeRow({
      label: ['customerClass', '客户分类'],
      field: 'customerClassid',
      name: 'customerClassName',
      tree: () => trees.classes(),
      isRequired: always,
      missing: ['CustomerCassificationCannotBeEmpty', '客户分类不能为空'],
    }),
    regionRow('customerApplication'),
    administrativeRow(),
    treeRow({
      label: ['StoreNature', '店铺性质'],
      field: 'contactWorkPropertyid',
      name: 'contactWorkPropertyidTValue',
      tree: () => dictTree('ShopWorkProperty'),
      isRequired: always,
      takesZero: true,
      missing: ['StoreNatureCannotBeEmpty', '店铺性质不能为空'],
    }),
    {
      kind: 'pick',
      label: ['settlementCurrency', '结算币种'],
      field: 'currencyId',
      name: 'currencyName',
      isRequired: always,
      missing: ['SettlementCurrencyCannotBeEmpty', '结算币种不能为空'],
      request: (_record, t) => ({
        key: 'currencyId',
        title: t('settlementCurrency', '结算币种'),
        type: 'get',
        url: serviceUrl('basicPort', assumed.currencies),
        params: { status: 1 },
        rightProp: 'currencyName',
      }),
      take: ({ id, currencyName }) => ({ currencyId: Number(id), currencyName: String(currencyName) }),
    },
    treeRow({
      label: ['amountMode', '计算方式'],
      field: 'amountComputationMode',
      name: 'amountComputationModeTValue',
      tree: () => dictTree('BAS_AmountComputationMode'),
      isRequired: always,
      takesZero: true,
      missing: ['CalculationMethodCannotBeEmpty', '计算方式不能为空'],
    }),
    { kind: 'area', label: ['area', '所在地区'], field: 'adAreaLevel1' },
    text(['Address', '地址'], 'completeAddress', undefined, { long: true }),
    text(['Contact', '联系人'], 'manager'),
    text(['cellPhoneNumber', '联系人电话'], 'phone', undefined, {
      type: 'tel',
      number: { integerLen: 11, decimalLen: 0 },
    }),
    {
      kind: 'own',
      label: ['bindingShops', '关联店铺'],
      field: 'custReqShops',
      view: BoundShops,
      textOf: ({ custReqShops }) => custReqShops.map(({ shopName }) => shopName).join('、'),
    },
  ],
}
