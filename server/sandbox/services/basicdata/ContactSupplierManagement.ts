import { among, fitting, like, pageOf, sorted, withStatus } from '../../engine/list'
import { supplierKind } from '../../masterData/contacts'
import { owns } from '../../engine/ownership'
import { findRecord, forOffice, listsOf, mainOf, recordCalls } from '../../masterData/engine'
import { areaName, className, termName } from '../../masterData/contactOptions'
import { firstValuesOf } from '../../masterData/properties'
import { paged, refuse, service, type Fields } from '../../service'
import { taxRateOf } from '../../wholesale/prices'
import { suppliers, type Contact } from '../../world/suppliers'
import { itemOf } from '../../masterData/dataDictionary'

const row = ({ id, contactName, contactCode, status }: Contact) => ({ id, contactName, contactCode, status })

/** A supplier as the supplier's page loads it. */
function wholeRecord(contact: Contact): Fields {
  const { taxMode = '', workProperties = [], banks: _banks, isLogistics, ...supplier } = contact
  const defaults = {
    ouId: 3,
    contactFullName: supplier.contactName,
    supplierClassid: 4,
    opAreaId: 11,
    paymentTermId: 0,
    priceMode: 0,
    creditMgt: true,
    isSupplier: 1,
    isCustomer: 0,
    remark: '',
  }
  const natures = isLogistics ? [1] : workProperties
  const record: Fields = {
    ...defaults,
    ...mainOf(supplierKind, supplier as Contact),
    taxComputationMode: taxMode,
    contactWorkPropertyId: natures,
  }
  const classId = record.supplierClassid
  return {
    ...record,
    ouId_OuName: '示范零售',
    customerGradeidName: className(classId),
    contactClassId_ClassName: className(classId),
    opAreaId_AreaName: areaName(record.opAreaId),
    paymentTermName: termName(record.paymentTermId),
    contactWorkPropertyIdTValue: natures.map((value) => itemOf('SupplierWorkProperty', value)?.itemName).join(','),
    statusTValue: Number(record.status) ? '启用' : '停用',
  }
}

export default service('everybody', {
  GetSupplierPage({ input, world, user }) {
    // 1 is a logistics company.
    const isLogistics = Number(input.contactWorkPropertyId) === 1
    const activeSuppliers = suppliers(world).filter(
      (contact) =>
        Number(contact.status) &&
        contact.isLogistics === isLogistics &&
        (!user.contactId || contact.id === user.contactId),
    )
    const rules = {
      searchKey: like('contactCode', 'contactName'),
      // Some pages name the field differently.
      searchKeyConfig: like('contactCode', 'contactName'),
      ouId: among('ouId'),
    }
    return paged(
      fitting(activeSuppliers.map(wholeRecord), input, rules).map((contact) => row(contact as Contact)),
      input,
    )
  },
  GetSupplier({ input, user, world }) {
    const isLogistics = Number(input.contactWorkPropertyId) === 1
    return paged(
      suppliers(world)
        .filter(
          (contact) =>
            Number(contact.status) &&
            contact.isLogistics === isLogistics &&
            (!user.contactId || contact.id === user.contactId),
        )
        .map(row),
      { maxResultCount: 1000, ...input },
    )
  },
  GetAllSupplier: forOffice(({ input, world }) => {
    const rules = {
      filter: like('contactCode', 'contactName'),
      contactCode: like('contactCode'),
      contactName: like('contactName'),
      ouIds: among('ouId'),
      opAreaId: among('opAreaId'),
      contactClassIds: among('supplierClassid'),
    }
    return pageOf(
      sorted(withStatus(fitting(suppliers(world).map(wholeRecord), input, rules), input), input.sorting),
      input,
      (record) => record,
    )
  }),
  Get: forOffice(({ input, world }) => wholeRecord(findRecord(supplierKind, world, input.id))),
  ...recordCalls(supplierKind),
  /** Type 1 means a customer. */
  GetTaxRate: ({ input, world }) =>
    (input.productIds as number[]).map((productId) => ({
      productId,
      taxRate: Number(input.type) === 1 ? taxRateOf(world, input.contactId, productId) : 13,
    })),
  GetContactDetail(request) {
    const { input, world } = request
    const maySee = owns(request, { supplierId: input.id, isChains: true })
    const contact = (maySee && suppliers(world).find(({ id }) => id === Number(input.id))) || refuse('供应商不存在')
    const lists = listsOf(supplierKind, contact)
    const { taxMode = '', priceMode = '', paymentTermId = '', workProperties = [], banks = [] } = contact
    const address = {
      contactPerson: '陈工',
      moblie: `13700137${contact.id}`,
      completeAddress: '浙江省绍兴市柯桥区轻纺大道 6 号',
      isDefault: true,
    }
    return {
      basContactAttachmentDtos: lists.basContactAttachmentDtos,
      contactOu_ChildTable: lists.contactOu_ChildTable,
      contactProperty: contact.sent ? lists.contactProperty : firstValuesOf(3),
      contact_MainTable: {
        ...row(contact),
        contactWorkPropertyId: workProperties,
        taxComputationMode: taxMode,
        paymentTermId,
        priceMode,
        priceModeTValue: itemOf('BAS_PriceMode', priceMode)?.itemName ?? '',
      },
      contactAddresses_ChildTable: lists.contactAddresses_ChildTable.length
        ? lists.contactAddresses_ChildTable
        : [address],
      contactBanks_ChildTable: banks.map(({ currencyId, computation, isDefault }) => ({
        settlementCurrencyId: currencyId,
        amountComputationMode: computation,
        isDefault: Number(isDefault),
        amountComputationModeTValue: itemOf('BAS_AmountComputationMode', computation)?.itemName ?? '',
      })),
    }
  },
})
