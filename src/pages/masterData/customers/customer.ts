import {
  areaRow,
  type Contact,
  type Known,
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
import { customers } from './customerList'

interface Customer extends Contact {
  customerClassid?: number
  operatingStatus?: number | ''
}
const always = () => true
const nameHint = ['PleaseEnterCustomerName', '请输入客户名称'] as const

const rows = ({ choicesOf }: Known): RecordRow<Customer>[] => [
  {
    ...requiredTextRow<Customer>(
      ['Code', '编码'],
      'contactCode',
      ['customDataApp002', '请输入客户编码'],
      ['storeApp008', '编码必填！'],
    ),
    isLocked: ({ id }) => !!id,
  },
  requiredTextRow(['custName', '客户名称'], 'contactName', [...nameHint], ['storeApp009', '名称必填！']),
  requiredTextRow(
    ['customerFullName', '客户全称'],
    'contactFullName',
    [...nameHint],
    ['customDataApp009', '客户全称必填！'],
  ),
  ouRow('ouId_OuName', 'opAreaId_AreaName', ''),
  treesRow({
    label: ['customerWorkPropertyIdTValue', '客户性质'],
    field: 'contactWorkPropertyId',
    name: 'contactWorkPropertyIdTValue',
    tree: () => trees.items('CustomerWorkProperty'),
    missing: ['customDataApp007', '客户性质必填！'],
    isRequired: always,
  }),
  treeRow({
    label: ['customerClass', '客户分类'],
    field: 'customerClassid',
    name: 'customerGradeidName',
    tree: trees.classes,
  }),
  areaRow('opAreaId_AreaName', { isRequired: always, takesZero: true }),
  treeRow({
    label: ['paymentTerms', '付款条件'],
    field: 'paymentTermId',
    name: 'paymentTermName',
    tree: trees.paymentTerms,
  }),
  {
    kind: 'choice',
    label: ['PriceMode', '取价方式'],
    field: 'priceMode',
    missing: ['customDataApp008', '取价方式必填！'],
    isRequired: always,
    choices: [
      { value: 11, text: ['WholePrice', '批发价'] },
      { value: 12, text: ['RetailPrice', '零售价'] },
    ],
  },
  {
    kind: 'choice',
    label: ['TaxComputationMode', '计税方式'],
    field: 'taxComputationMode',
    missing: ['customDataApp010', '计税方式必填！'],
    isRequired: always,
    choices: [
      { value: 0, text: ['TaxIncluded', '含税'] },
      { value: 1, text: ['NoTax', '未税'] },
    ],
  },
  statusRow(),
  {
    kind: 'choice',
    label: ['OperatingStatus', '营业状态'],
    field: 'operatingStatus',
    missing: ['customDataApp011', '营业状态必填！'],
    isRequired: always,
    choices: choicesOf('BAS_OperatingStatus'),
  },
]

export const customer: MasterRecordKind<Customer> = {
  list: customers,
  codeField: 'contactCode',
  nameField: 'contactName',
  ouField: 'ouIds',
  alsoSent: ['customIsZeroTaxRate'],
  dictionaries: ['BAS_OperatingStatus'],
  properties: { dateType: 4, field: 'contactProperty', ownerField: 'contactId' },
  attachments: { field: 'contactAttachments', ownerField: 'contactId' },
  blank: () => ({
    ouId: Number(kept.ouId.get()),
    contactCode: '',
    contactName: '',
    contactFullName: '',
    customerTypeid: 0,
    customerClassid: 0,
    contactWorkPropertyId: [],
    status: 0,
    ficaOuId: '',
    mnemonic: '',
    customerGradeid: '',
    isSupplier: 1,
    isCustomer: 1,
    taxCode: '',
    legalPerson: '',
    regAddress: '',
    manager: '',
    phone: '',
    remark: '',
    opAreaId: '',
    adAreaId: '',
    creditMgt: false,
    id: 0,
    contactBanks_ChildTable: [],
    contactAddress_ChildTable: [],
    contactOu_ChildTable: [],
    contactAttachments: [],
    contactProperty: [],
    paymentTermId: 0,
    priceMode: '',
    taxComputationMode: 0,
    operatingStatus: '',
    saleEmployeeId: 0,
    taxRate: '',
  }),
  shownFields: () => ({ ouId_OuName: kept.ouName.get() ?? '' }),
  load: (id) => loadContact(customers.manager, id),
  rows,
}
