import { billsOf } from '../engine/bills'
import { stock } from '../engine/stock'
import { purchaseOrder, stockIn } from '../bills/purchase/kinds'
import type { Fields } from '../service'
import { order, outbound } from '../wholesale/kinds'
import { customer, customers, type Customer } from '../world/customers'
import { stocks } from '../world/stocks'
import { suppliers, type Contact } from '../world/suppliers'
import type { MasterKind } from './engine'

const required = (nature: string, fullName: string) => ({
  contactCode: '编码必填！',
  contactName: '名称必填！',
  ouId: '业务组织必填！',
  contactWorkPropertyId: nature,
  opAreaId: '业务地区必填！',
  priceMode: '取价方式必填！',
  contactFullName: fullName,
  taxComputationMode: '计税方式必填！',
})
const lists = {
  contactBanks_ChildTable: 'contactBanks_ChildTable',
  contactAddress_ChildTable: 'contactAddresses_ChildTable',
  contactOu_ChildTable: 'contactOu_ChildTable',
  contactProperty: 'contactProperty',
  contactAttachments: 'basContactAttachmentDtos',
}

export const customerKind: MasterKind<Customer> = {
  name: '客户',
  rows: customers,
  code: 'contactCode',
  title: 'contactName',
  required: { ...required('客户性质必填！', '客户全称必填！'), operatingStatus: '营业状态必填！' },
  lists,
  blank: (id) => customer(id, '', { banks: [], contactPerson: '', phone: '', completeAddress: '', status: 0 }),
  write(record, fields) {
    record.taxMode = Number(fields.taxComputationMode)
    record.priceMode = Number(fields.priceMode)
    if (fields.contactBanks_ChildTable) {
      record.banks = fields.contactBanks_ChildTable.map((bank: Fields) => ({
        settlementCurrencyId: Number(bank.settlementCurrencyId),
        amountComputationMode: Number(bank.amountComputationMode),
      }))
    }
  },
  usedBy({ id }, { world }) {
    if ([order, outbound].some((kind) => billsOf(world, kind).some((bill) => Number(bill.customerId) === id)))
      return '有销售单据'
    if (world.shops.some(({ customerSupplierId }) => customerSupplierId === id)) return '还有店铺'
    return stocks(world).some((place) => place.customerSupplierId === id && stock(world).skusIn(place.id).length)
      ? '的仓库还有库存'
      : undefined
  },
}

export const supplierKind: MasterKind<Contact> = {
  name: '供应商',
  rows: suppliers,
  code: 'contactCode',
  title: 'contactName',
  required: required('供应商性质必填！', '供应商全称必填！'),
  lists,
  blank: (id) => ({ id, contactName: '', contactCode: '', status: 0, isLogistics: false, banks: [] }),
  write(record, fields) {
    const workProperties = [...fields.contactWorkPropertyId].map(Number)
    Object.assign(record, {
      workProperties,
      isLogistics: workProperties.includes(1),
      taxMode: Number(fields.taxComputationMode),
      priceMode: Number(fields.priceMode),
      paymentTermId: Number([fields.paymentTermId].flat()[0] ?? 0),
    })
    if (fields.contactBanks_ChildTable) {
      record.banks = fields.contactBanks_ChildTable.map((bank: Fields) => ({
        currencyId: Number(bank.settlementCurrencyId),
        computation: Number(bank.amountComputationMode),
        isDefault: !!Number(bank.isDefault),
      }))
    }
  },
  usedBy: ({ id }, { world }) =>
    [purchaseOrder, stockIn].some((kind) => billsOf(world, kind).some((bill) => Number(bill.supplierId) === id))
      ? '有采购单据'
      : undefined,
}
