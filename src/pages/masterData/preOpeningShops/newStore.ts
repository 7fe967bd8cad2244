import { call, rowsFrom, serviceUrl, type Text } from '@/api'
import { chainDocuments, saveNewStore } from '@/chain'
import AreaRow from '@/chain/AreaRow.vue'
import { orNothing } from '@/changes'
import { filled, plainDay, type DateValue } from '@/common'
import type { StoredFile } from '@/files'
import { treeRow, trees, type Tree } from '@/masterData'
import type { Area, RecordKind, RecordRow } from '@/records'
import { dictRequest, type SelectRow, type TreeChoice } from '@/select'
import { useScope, type Scope } from '@/store'
import NameRow from './NameRow.vue'

/** A store that an organisation is about to open, with its papers. */
export interface NewStore {
  id: number
  billCode: string
  status: number
  businessStatus: number
  ouId: number | ''
  ouName: string
  preShopName: string
  preShopFullName: string
  preShopWorkPropertyId: number | ''
  preShopWorkPropertyName: string
  adAreaId: number | ''
  adAreaName: string
  preShopAddress: string
  sellingAreaSize: number | string
  preOpeningDate: DateValue | ''
  manager: string
  mobile: string
  opAreaId: number | ''
  opAreaName: string
  customerSupplierId: number | ''
  customer: string
  attachments: StoredFile[]
  /** Properties for which the form has no row. They are sent back unchanged. */
  otherProperties: Property[]
  [property: string]: unknown
}
interface Property {
  propertyValueCode: string
  propertyValueName: string
}

/** The codes of the properties that the gateway stores beside the record, with their values as `propertyValueName`. */
const properties = [
  'Legalpersonmobilephonenumber',
  'LegalpersonIDnumber',
  'ValidityperiodofIDcard',
  'FoodBusinessLicensenumber',
  'Validityperiodofthefoodbusinesslicense',
]
const expiryProperties = ['ValidityperiodofIDcard', 'Validityperiodofthefoodbusinesslicense']

export const areasOfNewStores = (ouIds: unknown): Tree => ({
  url: serviceUrl('basicPort', 'OpAreaManagement/GetTreeByOuId'),
  type: 'post',
  label: 'areaName',
  value: 'id',
  childrenKey: 'childItems',
  params: { RouteName: 'PreOpeningShop', ouIds },
})

type Row = RecordRow<NewStore>
const noCustomer = { customerSupplierId: '', customer: '' } as const

/** Loads the customer's present name, since a store record has only the customer's id. */
async function customerOf({ ouId, customerSupplierId }: Pick<NewStore, 'ouId' | 'customerSupplierId'>) {
  if (!customerSupplierId) return noCustomer
  const { items } = await call.post<{ items?: { id: number; contactName: string }[] | null }>(
    'basicPort',
    'ContactCustomerManagement/GetCustomerPage',
    { SkipCount: 0, MaxResultCount: 999, status: 1, ouId: [ouId], contactWorkPropertyId: -1 },
  )
  const found = items?.find(({ id }) => Number(id) === Number(customerSupplierId))
  return found && { customerSupplierId, customer: found.contactName }
}
const always = () => true
const required = (key: string, text: string) => ({ isRequired: always, missing: [key, text] as Text })

const baseRows = ({ isStore }: Scope): Row[] => [
  {
    ...treeRow<NewStore>({
      label: ['Ou', '组织'],
      title: ['selectOuTips', '选组织'],
      field: 'ouId',
      name: 'ouName',
      tree: () => trees.organisations({ ouType: 0 }),
      ...required('ouMissing', '请选择组织'),
    }),
    isLocked: () => isStore,
    async take(row: SelectRow, { customerSupplierId }: NewStore) {
      const { key, name } = row as unknown as TreeChoice
      const ouId = Number(key)
      const customer = await orNothing(customerOf({ ouId, customerSupplierId }))
      return { ouId, ouName: name, opAreaId: '', opAreaName: '', ...(customer ?? noCustomer) }
    },
  } as Row,
  {
    kind: 'own',
    field: 'preShopName',
    label: ['newStoreName', '店铺名称'],
    view: NameRow,
    textOf: ({ preShopName }) => preShopName,
    ...required('newStoreNameMissing', '请填写店铺名称'),
  },
  {
    kind: 'text',
    field: 'preShopFullName',
    label: ['newStoreFullName', '店铺全称'],
    ...required('newStoreFullNameMissing', '请填写店铺全称'),
  },
  {
    kind: 'pick',
    field: 'preShopWorkPropertyId',
    label: ['newStoreNature', '店铺性质'],
    name: 'preShopWorkPropertyName',
    takesZero: true,
    ...required('newStoreNatureMissing', '请选择店铺性质'),
    request: () => dictRequest('newStoreNature', '店铺性质', 'ShopWorkProperty'),
    take: ({ itemValue, itemName }) => ({
      preShopWorkPropertyId: Number(itemValue),
      preShopWorkPropertyName: String(itemName),
    }),
  },
  {
    kind: 'own',
    field: 'adAreaId',
    label: ['adArea', '行政地区'],
    view: AreaRow,
    textOf: ({ adAreaName }) => adAreaName,
    ...required('newStoreAreaMissing', '请填写店铺行政地区'),
    props: () => ({
      required: true,
      load: () => call.get<Area[]>('basicPort', 'AdAreaManagement/GetTree', undefined, { unwrap: 'body' }),
    }),
  },
  {
    kind: 'text',
    field: 'preShopAddress',
    label: ['shopAddress', '店铺地址'],
    ...required('shopAddressMissing', '请填写店铺地址'),
  },
  {
    kind: 'text',
    field: 'sellingAreaSize',
    label: ['sellingAreaSize', '营业面积'],
    type: 'tel',
    ...required('sellingAreaMissing', '请填写店铺营业面积'),
    faultOf: ({ sellingAreaSize }) =>
      /^[1-9]\d*$/.test(String(sellingAreaSize)) ? undefined : ['wholeNumber', '请输入正整数'],
  },
  {
    kind: 'date',
    field: 'preOpeningDate',
    label: ['openingDate', '开店日期'],
    ...required('openingDateMissing', '请选择开店日期'),
  },
  {
    kind: 'text',
    field: 'manager',
    label: ['personInCharge', '负责人'],
    ...required('personInChargeMissing', '请填写负责人'),
  },
  {
    kind: 'text',
    field: 'mobile',
    label: ['mobileOfManager', '负责人手机号'],
    type: 'tel',
    ...required('mobileOfManagerMissing', '请填写负责人手机号'),
  },
  treeRow<NewStore>({
    label: ['BusinessArea', '业务地区'],
    title: ['SelectBusinessRegion', '选业务地区'],
    field: 'opAreaId',
    name: 'opAreaName',
    tree: ({ ouId }) => areasOfNewStores([ouId]),
    ...required('businessAreaMissing', '请选择业务地区'),
  }),
  {
    kind: 'pick',
    field: 'customerSupplierId',
    label: ['Client', '客户'],
    name: 'customer',
    request: ({ ouId }) => ({ key: 'customer', control: 'contact', params: { status: 1, ouId: [ouId] } }),
    take: ({ id, contactName }) => ({ customerSupplierId: Number(id), customer: String(contactName) }),
  },
]

const idNumberPattern = /^[1-9]\d{5}(18|19|20)\d{2}(0[1-9]|1[0-2])(0[1-9]|[12]\d|3[01])\d{3}[\dXx]$/
const licenceRows: Row[] = [
  {
    kind: 'text',
    field: 'Legalpersonmobilephonenumber',
    label: ['legalPersonMobile', '法人手机号'],
    type: 'tel',
    faultOf: ({ Legalpersonmobilephonenumber: mobile }) =>
      !mobile || /^1[3-9]\d{9}$/.test(String(mobile)) ? undefined : ['wrongMobile', '请输入正确的手机号'],
  },
  {
    kind: 'text',
    field: 'LegalpersonIDnumber',
    label: ['legalPersonId', '法人身份证号'],
    faultOf: ({ LegalpersonIDnumber: number }) =>
      !number || idNumberPattern.test(String(number)) ? undefined : ['wrongIdNumber', '请输入正确的身份证号'],
  },
  { kind: 'date', field: 'ValidityperiodofIDcard', label: ['idCardUntil', '身份证有效期'] },
]
const foodLicenceRows: Row[] = [
  {
    kind: 'text',
    field: 'FoodBusinessLicensenumber',
    label: ['foodLicence', '食品经营许可证编号'],
    placeholder: ['foodLicenceHint', '请输入食品经营许可证编号'],
  },
  {
    kind: 'date',
    field: 'Validityperiodofthefoodbusinesslicense',
    label: ['foodLicenceUntil', '食品经营许可证有效期'],
  },
]

/** The papers stand on a card of their own. */
export const papersRow: Row = { kind: 'files', field: 'attachments', label: ['applicationFiles', '申请附件'] }

export function sectionsOfStore(): { title: Text; rows: Row[] }[] {
  return [
    { title: ['baseInformation', '基础信息'], rows: baseRows(useScope()) },
    { title: ['businessLicence', '营业执照'], rows: licenceRows },
    { title: ['foodBusinessLicence', '食品经营许可证'], rows: foodLicenceRows },
  ]
}

interface Detail {
  preShopInfoVo: Partial<NewStore>
  properties?: Property[] | null
  attachments?: StoredFile[] | null
}
const gateway = chainDocuments('PreOpeningShop')

function bodyOf(store: NewStore) {
  const { attachments, otherProperties, billCode: _code, status: _status, businessStatus: _progress, ...fields } = store
  const storeEntries = Object.entries(fields).filter(([field]) => !properties.includes(field))
  const filledCodes = properties.filter((code) => store[code])
  return {
    preShopInfoVo: {
      ...Object.fromEntries(storeEntries),
      sellingAreaSize: Number(store.sellingAreaSize),
      preOpeningDate: `${plainDay(store.preOpeningDate)}T00:00:00.000Z`,
    },
    properties: [
      ...filledCodes.map((code) => ({
        propertyValueCode: code,
        propertyValueName: expiryProperties.includes(code) ? plainDay(store[code] as DateValue) : String(store[code]),
      })),
      ...otherProperties,
    ],
    attachments: attachments.map((file) => ({ attachmentType: 1, remark: '', ...file })),
  }
}

/** The store's nature by its present name in the dictionary. If that can't be loaded, the name stored with the store is used. */
async function natureOf(id?: number | '') {
  if (!id) return undefined
  const natures = await call
    .get<{ itemValue: number; itemName: string }[]>('basicPort', 'DataDictionary/GetDictItem', {
      dictName: 'ShopWorkProperty',
    })
    .then(rowsFrom, () => [])
  return natures.find(({ itemValue }) => Number(itemValue) === Number(id))?.itemName
}

/** How the gateway loads, saves and deletes stores that are about to open. No contract confirms `saveNewStore` yet. */
export const newStoreKind = ({ ouId, ouName }: Pick<Scope, 'ouId' | 'ouName'>): Omit<RecordKind<NewStore>, 'rows'> => {
  const blank = (): NewStore => ({
    id: 0,
    billCode: '',
    status: 0,
    businessStatus: 0,
    ouId,
    ouName,
    preShopName: '',
    preShopFullName: '',
    preShopWorkPropertyId: 0,
    preShopWorkPropertyName: '自营',
    adAreaId: '',
    adAreaName: '',
    preShopAddress: '',
    sellingAreaSize: '',
    preOpeningDate: '',
    manager: '',
    mobile: '',
    opAreaId: '',
    opAreaName: '',
    customerSupplierId: '',
    customer: '',
    attachments: [],
    otherProperties: [],
    ...Object.fromEntries(properties.map((code) => [code, ''])),
  })
  return {
    blank,
    async load(id) {
      const { data } = await gateway.get<Detail>('/bas/pre/shop/getDetail', { id })
      const [nature, customer] = await Promise.all([
        natureOf(data.preShopInfoVo.preShopWorkPropertyId),
        // If this fails, the customer keeps the name that was stored.
        customerOf({ ouId, customerSupplierId: '', ...data.preShopInfoVo }).catch(() => undefined),
      ])
      const hasRow = ({ propertyValueCode }: Property) => properties.includes(propertyValueCode)
      const storedProperties = data.properties ?? []
      const propertyEntries = storedProperties
        .filter(hasRow)
        .map(({ propertyValueCode, propertyValueName }) => [propertyValueCode, propertyValueName])
      return {
        ...blank(),
        ...filled(data.preShopInfoVo),
        ...(nature && { preShopWorkPropertyName: nature }),
        ...customer,
        ...Object.fromEntries(propertyEntries),
        attachments: data.attachments ?? [],
        otherProperties: storedProperties.filter((property) => !hasRow(property)),
        id,
      }
    },
    create: (store) => saveNewStore(0, bodyOf(store)),
    update: (store) => saveNewStore(store.id, bodyOf(store)),
    async alike({ ouId: storeOuId, preShopName }) {
      const { data } = await gateway.post<{ data?: { id: number; preShopName: string }[] | null }>(
        '/bas/pre/shop/query',
        { ouIds: [storeOuId], pageRequest: { page: 1, size: 999 } },
      )
      return (data?.data ?? []).filter((other) => other.preShopName === preShopName).map(({ id }) => id)
    },
    remove: ({ id }) => gateway.delete('/qz/auditPreShop/aud/delete', { billCode: id }),
  }
}
