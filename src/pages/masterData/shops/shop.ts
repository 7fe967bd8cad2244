import { call } from '@/api'
import { loadPlace, type MasterRecord, type MasterRecordKind } from '@/masterData'
import { gatherRows, spreadRow } from '@/records'
import { kept } from '@/store'
import { shops } from './shopList'
import { shopRows } from './shopRows'

export interface Shop extends MasterRecord {
  shopCode: string
  shopName: string
  ouName?: string
  opAreaName?: string
  stockId: number
  stockName?: unknown
  shopWorkPropertyid?: number
  shopWorkPropertyidTValue?: string
  operatingStatus?: number
  adAreaId?: number
  shopAddress?: string
  phone?: string
  openingDate?: string
  employeeNum?: number | string
  sellingAreaSize?: number | string
  shopContacts: object[]
  shopPropertys: object[]
  shopAttachments: object[]
}

const newContact = () => ({
  contactPerson: '',
  mobile: '',
  phone: '',
  remark: '',
  position: '',
  isDefault: false,
  sex: 0,
  id: 0,
})

export const shop: MasterRecordKind<Shop> = {
  list: shops,
  codeField: 'shopCode',
  nameField: 'shopName',
  ouField: 'ouIds',
  mayHaveCodeRule: true,
  isSentWhole: true,
  dictionaries: ['BAS_OperatingStatus'],
  properties: { dateType: 1, field: 'shopPropertys', ownerField: 'shopId', mayWait: true },
  attachments: { field: 'shopAttachments', ownerField: 'shopId', moreFields: { attachmentType: 1 } },
  blank: () => ({
    id: 0,
    ouId: Number(kept.ouId.get()),
    ouName: '',
    shopCode: '',
    shopName: '',
    shopFullname: '',
    mnemonic: '',
    shopTypeid: 0,
    shopTypeName: '',
    shopWorkPropertyid: 0,
    shopWorkPropertyidTValue: '',
    shopWorkModeId: 0,
    shopGradeid: 1,
    shopGradeName: '',
    shopProperty: 0,
    operatingStatus: 0,
    status: 0,
    statusTValue: '',
    opAreaId: 0,
    opAreaName: '',
    adAreaId: 0,
    adAreaName: '',
    tradingAreaid: 0,
    tradingAreaName: '',
    shopAddress: '',
    longitude: '',
    latitude: '',
    stockId: 0,
    stockFullname: '',
    manager: '',
    phone: '',
    mobile: '',
    areaExecutiveId: 0,
    areaManagerId: 0,
    employeeNum: 0,
    sellingAreaSize: 0,
    customerSupplierId: 0,
    openingDate: '',
    mainBrand: '',
    BusinessHours: '',
    remark: '',
    brandCodes: [],
    isJdHome: false,
    isDrs: true,
    isCloudShop: false,
    shopContacts: [],
    basShopSdCounters: [],
    shopPropertys: [],
    shopAttachments: [],
    shopBanks: [],
  }),
  shownFields: () => ({
    ouName: kept.ouName.get() ?? '',
    shopWorkPropertyidTValue: '自营',
    stockName: '',
    ...spreadRow('contact', { ...newContact(), groupId: kept.USER_INFO.get()?.groupId ?? 0 }),
  }),
  async load(id) {
    const storedShop = await call.get<Shop & { basShopAttachmentDtos?: object[] }>('basicPort', 'ShopManagement/Get', {
      id,
    })
    const place = await loadPlace('place', storedShop.adAreaId)
    return {
      ...storedShop,
      shopPropertys: storedShop.shopPropertys ?? [],
      shopContacts: storedShop.shopContacts ?? [],
      shopAttachments: storedShop.basShopAttachmentDtos ?? [],
      ...spreadRow('contact', storedShop.shopContacts?.[0] ?? newContact()),
      ...place,
    }
  },
  /** The page shows only the first contact; the other contacts are sent back unchanged. */
  gather: (record) => ({
    shopContacts: gatherRows('contact', record, record.shopContacts),
    sellingAreaSize: Number(record.sellingAreaSize) || 0,
    employeeNum: Number(record.employeeNum) || 0,
    ...(!record.id && { shopFullname: record.shopName }),
  }),
  rows: shopRows,
}
