import { call, serviceUrl } from '@/api'
import { orNothing } from '@/changes'
import { isKnownDate } from '@/common'
import { loadPlace, treeRow, type Tree } from '@/masterData'
import { spreadRow, type RecordRow } from '@/records'
import type { SelectRow, TreeChoice } from '@/select'
import { kept } from '@/store'
import {
  addressOf,
  administrativeRow,
  applicantRow,
  type Application,
  type ApplicationKind,
  dictRow,
  PropertiesRow,
  type PropertyValue,
  regionRow,
  valuesText,
} from '@/storeTerminal'

/** A shop that somebody wants to open. */
export interface ShopApplication extends Application {
  shopCode: string
  shopName: string
  customerId: number
  customerName: string
  opAreaId: number
  adAreaId: number
  shopAddress: string
  shopReqPropertys: PropertyValue[]
  shopReqAtts: object[]
  /** The customer's properties, for the page that edits them; never sent. */
  'customer.properties'?: PropertyValue[]
}
type Row = RecordRow<ShopApplication>
const always = () => true

interface Address {
  isDefault?: boolean
  adAreaLevel1?: string
  adAreaLevel2?: string
  adAreaLevel3?: string
  completeAddress?: string
  contactPerson?: string
}
interface CustomerDetails {
  contact_MainTable?: { opAreaId?: number; opAreaId_AreaName?: string; adAreaId?: number; phone?: string } | null
  contactAddresses_ChildTable?: Address[] | null
  contactProperty?: PropertyValue[] | null
}

/** The fields that a new shop takes from the customer who opens it. */
async function fromCustomer(Id: number): Promise<Partial<ShopApplication>> {
  const { contact_MainTable, contactAddresses_ChildTable, contactProperty } =
    (await call.get<CustomerDetails | null>('basicPort', 'ContactCustomerManagement/GetContactDetail', { Id })) ?? {}
  const main = contact_MainTable ?? {}
  const address = contactAddresses_ChildTable?.find(({ isDefault }) => isDefault) ?? contactAddresses_ChildTable?.[0]
  const {
    adAreaLevel1 = '',
    adAreaLevel2 = '',
    adAreaLevel3 = '',
    completeAddress = '',
    contactPerson = '',
  } = address ?? {}
  return {
    'customer.properties': contactProperty ?? [],
    adAreaId: Number(main.adAreaId) || 0,
    opAreaId: Number(main.opAreaId) || 0,
    opAreaName: main.opAreaId_AreaName ?? '',
    phone: main.phone ?? '',
    ...(address && {
      shopAddress: addressOf(adAreaLevel1 + adAreaLevel2 + adAreaLevel3, completeAddress),
      manager: contactPerson,
    }),
    ...(main.adAreaId
      ? await loadPlace('reqConsignee', main.adAreaId)
      : spreadRow('reqConsignee', { adAreaLevel1: '', adAreaLevel2: '', adAreaLevel3: '' })),
  }
}

const customers = (ouId: number): Tree => ({
  url: serviceUrl('basicPort', 'ContactCustomerManagement/GetCustomerPage'),
  type: 'post',
  label: 'contactName',
  value: 'id',
  childrenKey: 'children',
  // All customers are loaded at once, and searched on the device.
  queryKey: 'contactName',
  params: {
    ouId: [ouId],
    contactWorkPropertyId: -1,
    url: 'applicationOpen',
    SearchKey: '',
    status: 1,
    SkipCount: 0,
    MaxResultCount: 999_999,
  },
})
const customerRow = {
  ...(treeRow<ShopApplication>({
    label: ['Client', '客户'],
    title: ['selectCustomer', '选客户'],
    field: 'customerId',
    name: 'customerName',
    isRequired: always,
    missing: ['customerMissing', '客户不能为空'],
    tree: ({ ouId }) => customers(ouId),
  }) as Row & { kind: 'pick' }),
  async take(row: SelectRow, { id }: ShopApplication): Promise<Partial<ShopApplication>> {
    const { key, name } = row as unknown as TreeChoice
    return {
      customerId: Number(key),
      customerName: name,
      // Users who may not read the customer's record type its data. If there is no answer at all, the error is thrown,
      // because otherwise the shop would keep the data of the customer chosen before.
      ...(!id && (await orNothing(fromCustomer(Number(key))))),
    }
  },
}

export const shopApplication: ApplicationKind<ShopApplication> = {
  service: 'ShopReqManager',
  moduleUrl: 'shopApplication',
  title: ['shopApplication', '开店申请'],
  parts: ['reqConsignee'],
  mayHaveCodeRule: true,
  attachments: { field: 'shopReqAtts', ownerField: 'shopReqId' },
  blank: () => ({
    status: 0,
    ouId: Number(kept.ouId.get()),
    shopCode: '',
    shopName: '',
    opAreaId: 0,
    adAreaId: 0,
    shopWorkPropertyid: '',
    shopWorkModeId: '',
    customerId: 0,
    tradingAreaid: 0,
    shopAddress: '',
    shopGradeid: 0,
    employeeNum: 0,
    managerNum: 1,
    manager: '',
    phone: '',
    sellingAreaSize: 0,
    tradingAreaidTValue: '',
    shopWorkPropertyidTValue: '',
    shopWorkModeIdTValue: '',
    opAreaName: '',
    customerName: '',
    shopGradeidTValue: '',
    ouName: kept.ouName.get() ?? '',
    reqConsignee: { adAreaLevel1: '', adAreaLevel2: '', adAreaLevel3: '' },
    shopReqAtts: [],
    shopReqPropertys: [],
    id: 0,
  }),
  complete: async ({ adAreaId }) => ({
    reqConsignee: Object.fromEntries(
      Object.entries(await loadPlace('x', adAreaId)).map(([field, name]) => [field.slice(2), name]),
    ),
  }),
  nameOf: ({ shopName }) => shopName,
  alike: ({ shopName }) => ({ shopName }),
  rows: ({ hasCodeRule }) => [
    applicantRow(),
    customerRow,
    {
      kind: 'text',
      label: ['shopName', '店铺名称'],
      field: 'shopName',
      isRequired: always,
      missing: ['shopNameMissing', '店铺名称不能为空'],
    },
    {
      kind: 'text',
      label: ['shopCode', '店铺编码'],
      field: 'shopCode',
      isRequired: () => !hasCodeRule,
      missing: ['shopCodeMissing', '店铺编码不能为空'],
    },
    {
      kind: 'date',
      label: ['openingDate', '开业日期'],
      field: 'openingDate',
      isLocked: always,
      isShown: ({ openingDate }) => isKnownDate(openingDate as string),
    },
    regionRow('applicationOpen'),
    administrativeRow(),
    { kind: 'text', label: ['Address', '地址'], field: 'shopAddress', long: true },
    dictRow(['StoreNature', '店铺性质'], 'shopWorkPropertyid', 'shopWorkPropertyidTValue', 'ShopWorkProperty', [
      'StoreNatureCannotBeEmpty',
      '店铺性质不能为空',
    ]),
    dictRow(['ShopWorkModeId', '经营方式'], 'shopWorkModeId', 'shopWorkModeIdTValue', 'ShopWorkMode'),
    dictRow(['shopDistrict', '所属商圈'], 'tradingAreaid', 'tradingAreaidTValue', 'TradingArea'),
    dictRow(['shopLevel', '店铺等级'], 'shopGradeid', 'shopGradeidTValue', 'ShopGrade'),
    { kind: 'text', label: ['Contact', '联系人'], field: 'manager' },
    {
      kind: 'text',
      label: ['cellPhoneNumber', '联系人电话'],
      field: 'phone',
      type: 'tel',
      number: { integerLen: 11, decimalLen: 0 },
    },
    {
      kind: 'text',
      label: ['sellingAreaSize', '面积（㎡）'],
      field: 'sellingAreaSize',
      number: { integerLen: 6, decimalLen: 2 },
    },
    {
      kind: 'text',
      label: ['employeeNum', '员工人数'],
      field: 'employeeNum',
      number: { integerLen: 10, decimalLen: 0 },
    },
    {
      kind: 'text',
      label: ['managerNum', '店长人数'],
      field: 'managerNum',
      number: { integerLen: 10, decimalLen: 0, min: 1 },
    },
    {
      kind: 'own',
      label: ['moreInfo', '完善资料'],
      field: 'shopReqPropertys',
      view: PropertiesRow,
      props: (record) => ({ proType: 'shop', customers: record['customer.properties'] }),
      textOf: ({ shopReqPropertys }) => valuesText(shopReqPropertys),
    },
  ],
}
