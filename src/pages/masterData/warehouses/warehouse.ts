import { call, withLists } from '@/api'
import { usualViewers } from '@/files'
import {
  areaRow,
  headingRow,
  loadPlace,
  type MasterRecord,
  type MasterRecordKind,
  ouRow,
  placeRow,
  requiredTextRow,
  statusRow,
  treeRow,
  trees,
} from '@/masterData'
import { gatherRow, gatherRows, spreadRow, type RecordRow } from '@/records'
import { kept } from '@/store'
import { warehouses } from './warehouseList'

interface Warehouse extends MasterRecord {
  stockCode: string
  stockName: string
  ouId_OuName?: string
  opAreaId_AreaName?: string
  stockTypeId: number
  workPropertyId?: number
  workPropertyIdTValue?: string
  adAreaId?: number | ''
  stockProperty: object[]
  stockAttachments: object[]
  /** The addresses. The service returns them under the first name, and expects them under the second. */
  basStockAddressBasic?: object[] | null
  stockAddress_ChildTable: object[]
}
type Row = RecordRow<Warehouse>

const newAddress = () => ({
  adAreaLevel1: '',
  adAreaLevel2: '',
  adAreaLevel3: '',
  proId2: 0,
  cityId2: 0,
  addressId: 0,
  completeAddress: '',
  contactPerson: '',
  moblie: '',
  groupId: kept.USER_INFO.get()?.groupId ?? 0,
  id: 0,
  isDefault: true,
  logisticsCompanyId: 0,
  logisticsCompanyName: '',
  transportMethodId: 0,
  transportMethodName: '',
  stockId: 0,
  stockName: '',
})

/** Whether the warehouse is of the type that belongs to no business area. */
const isFixed = ({ stockTypeId }: Warehouse) => stockTypeId === 1
const optional = { isLocked: isFixed, isRequired: () => false, missing: undefined }

const rows = (needsCode: boolean): Row[] => [
  {
    ...requiredTextRow<Warehouse>(
      ['Code', '编码'],
      'stockCode',
      ['enterWarehouseCode', '请输入仓库编码'],
      ['storeApp008', '编码必填！'],
    ),
    isRequired: () => needsCode,
  },
  requiredTextRow(
    ['Name', '名称'],
    'stockName',
    ['enterWarehouseName', '请输入仓库名称'],
    ['storeApp009', '名称必填！'],
  ),
  ouRow('ouId_OuName', 'opAreaId_AreaName'),
  areaRow('opAreaId_AreaName', optional),
  treeRow({
    label: ['operationXZ', '经营性质'],
    field: 'workPropertyId',
    name: 'workPropertyIdTValue',
    tree: () => trees.items('ShopWorkProperty', 'name'),
    isLocked: isFixed,
  }),
  statusRow(),
  headingRow(['warehouseAddress', '收货地址']),
  placeRow('address', ['storeApp010', '省、市、区必填！'], 'place'),
  { kind: 'text', label: ['detailedAddress', '详细地址'], field: 'address.completeAddress', long: true },
  { kind: 'text', label: ['contactPerson', '联系人'], field: 'address.contactPerson' },
  { kind: 'text', label: ['contactPhone', '联系电话'], field: 'address.moblie', type: 'tel' },
  treeRow({
    label: ['logisticsCompany', '物流公司'],
    field: 'address.logisticsCompanyId',
    name: 'address.logisticsCompanyName',
    tree: () => trees.carriers(Number(kept.ouId.get())),
  }),
  treeRow({
    label: ['modeTransport', '运输方式'],
    field: 'address.transportMethodId',
    name: 'address.transportMethodName',
    tree: () => trees.items('TransportMethod', 'name'),
  }),
  { kind: 'text', label: ['remark', '备注'], field: 'remark', long: true },
]

export const warehouse: MasterRecordKind<Warehouse> = {
  list: warehouses,
  codeField: 'stockCode',
  nameField: 'stockName',
  ouField: 'ouIdArray',
  mayHaveCodeRule: true,
  isSentWhole: true,
  properties: { dateType: 2, field: 'stockProperty', ownerField: 'stockId', mayWait: true },
  attachments: { field: 'stockAttachments', ownerField: 'stockId', viewers: usualViewers },
  blank: () => ({
    ouId: Number(kept.ouId.get()),
    stockCode: '',
    stockName: '',
    stockFullName: '',
    stockTypeId: 0,
    status: 1,
    costFieldId: 0,
    opAreaId: 0,
    adAreaId: '',
    mnemonic: '',
    stockAddress: '',
    fax: '',
    email: '',
    manager: '',
    phone: '',
    remark: '',
    id: 0,
    stockAddress_ChildTable: [],
    thirdLogisticsEnabled: false,
    wmsEnabled: false,
    workPropertyId: 0,
    customerSupplierId: 0,
    stockProperty: [],
    stockAttachments: [],
  }),
  shownFields: () => ({
    ouId_OuName: kept.ouName.get() ?? '',
    opAreaId_AreaName: '',
    workPropertyIdTValue: '自营',
    ...spreadRow('address', newAddress()),
  }),
  async load(StockId) {
    const storedWarehouse = await call.get<Warehouse & { basStockAttachmentDtos?: object[] }>(
      'basicPort',
      'StockManagement/GetStockDetailsById',
      { StockId, SkipCount: 0, MaxResultCount: 10 },
    )
    const place = await loadPlace('place', storedWarehouse.adAreaId)
    const address = storedWarehouse.basStockAddressBasic?.[0] ?? newAddress()
    const area = gatherRow('place', place)
    const hasArea = Object.keys(area).some((field) => (address as Record<string, unknown>)[field])
    return {
      ...withLists(storedWarehouse, 'stockProperty', 'stockAddress_ChildTable'),
      stockAttachments: storedWarehouse.basStockAttachmentDtos ?? [],
      // The page shows the warehouse's area: an address without an area of its own gets that one.
      ...spreadRow('address', hasArea ? address : { ...address, ...area }),
      ...place,
    }
  },
  /** The page shows only the first address; the other addresses are sent back unchanged. */
  gather: (record) => ({
    stockAddress_ChildTable: gatherRows('address', record, record.basStockAddressBasic ?? []),
    ...(!record.id && { stockFullName: record.stockName }),
  }),
  rows: ({ hasCodeRule }) => rows(!hasCodeRule),
}
