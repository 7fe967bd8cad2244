import {
  areaRow,
  type Contact,
  loadContact,
  type MasterRecordKind,
  ouRow,
  requiredTextRow,
  statusRow,
  treeRow,
  trees,
  treesRow,
} from '@/masterData'
import type { RecordRow } from '@/records'
import { kept } from '@/store'
import { suppliers } from './supplierList'

interface Supplier extends Contact {
  supplierClassid?: number
  /** The name of the supplier's class, as the page shows it. */
  contactClassId_ClassName?: string
}
const always = () => true

const rows: RecordRow<Supplier>[] = [
  {
    ...requiredTextRow<Supplier>(
      ['SupplierProductCode', '供应商编码'],
      'contactCode',
      ['supplierDataApp006', '请输入供应商编码'],
      ['storeApp008', '编码必填！'],
    ),
    isLocked: ({ id }) => !!id,
  },
  requiredTextRow(
    ['contactName', '供应商名称'],
    'contactName',
    ['supplierDataApp007', '请输入供应商名称'],
    ['storeApp009', '名称必填！'],
  ),
  requiredTextRow(
    ['contactFullName', '供应商全称'],
    'contactFullName',
    ['supplierDataApp008', '请输入供应商全称'],
    ['supplierDataApp003', '供应商全称必填！'],
  ),
  ouRow('ouId_OuName', 'opAreaId_AreaName'),
  treesRow({
    label: ['contactWorkPropertyIdTValue', '供应商性质'],
    field: 'contactWorkPropertyId',
    name: 'contactWorkPropertyIdTValue',
    tree: () => trees.items('SupplierWorkProperty'),
    missing: ['supplierDataApp002', '供应商性质必填！'],
    isRequired: always,
  }),
  treeRow({
    label: ['supplierClass', '供应商分类'],
    field: 'supplierClassid',
    name: 'contactClassId_ClassName',
    tree: trees.classes,
  }),
  areaRow('opAreaId_AreaName', { isRequired: always, takesZero: true }),
  treeRow({
    label: ['paymentTerms', '付款条件'],
    field: 'paymentTermId',
    name: 'paymentTermName',
    tree: trees.paymentTerms,
    // Required, because nothing can be bought from a supplier without payment terms.
    isRequired: always,
    mayWait: true,
  }),
  {
    kind: 'choice',
    label: ['PriceMode', '取价方式'],
    field: 'priceMode',
    isLocked: always,
    choices: [
      { value: 21, text: ['Commodity_pleased', '商品进货价'] },
      { value: 12, text: ['RetailPrice', '零售价'] },
      { value: 23, text: ['PurchasePriceList', '采购价格表'] },
      { value: 24, text: ['LastPurchasePrice', '最后一次采购价'] },
    ],
  },
  {
    kind: 'choice',
    label: ['TaxComputationMode', '计税方式'],
    field: 'taxComputationMode',
    isRequired: always,
    choices: [
      { value: 0, text: ['TaxIncluded', '含税'] },
      { value: 1, text: ['NoTax', '未税'] },
    ],
  },
  statusRow(),
]

export const supplier: MasterRecordKind<Supplier> = {
  list: suppliers,
  codeField: 'contactCode',
  nameField: 'contactName',
  ouField: 'ouIds',
  alsoSent: ['customIsZeroTaxRate'],
  properties: { dateType: 3, field: 'contactProperty', ownerField: 'contactId' },
  attachments: { field: 'contactAttachments', ownerField: 'contactId' },
  blank: () => ({
    id: 0,
    ouId: Number(kept.ouId.get()),
    ouId_OuName: kept.ouName.get() ?? '',
    contactCode: '',
    contactName: '',
    contactFullName: '',
    mnemonic: '',
    supplierTypeid: 0,
    contactTypeIdTValue: '',
    supplierClassid: 0,
    contactClassId_ClassName: '',
    supplierGradeid: 0,
    contactGradeIdName: '',
    contactWorkPropertyId: [],
    contactWorkPropertyIdTValue: '',
    isSupplier: 0,
    isCustomer: 0,
    paymentTermId: 0,
    paymentTermName: '',
    priceMode: 0,
    priceModeName: '',
    taxComputationMode: 0,
    taxComputationModeName: '',
    taxCode: '',
    taxRate: 0,
    creditMgt: true,
    opAreaId: 0,
    opAreaId_AreaName: '',
    adAreaId: 0,
    adAreaId_AreaName: '',
    regAddress: '',
    status: 0,
    statusTValue: '',
    stockId: 0,
    ficaOuId: 0,
    ficaOuId_OuName: '',
    legalPerson: '',
    manager: '',
    phone: '',
    remark: '',
    contactBanks_ChildTable: [],
    contactAddress_ChildTable: [],
    contactOu_ChildTable: [],
    contactProperty: [],
    contactAttachments: [],
  }),
  async load(id) {
    const found = await loadContact(suppliers.manager, id)
    return { ...found, contactClassId_ClassName: found.customerGradeidName }
  },
  rows,
}
