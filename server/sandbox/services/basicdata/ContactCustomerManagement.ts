import { among, fitting, like, pageOf, sorted, withStatus } from '../../engine/list'
import { customerKind } from '../../masterData/contacts'
import { owns } from '../../engine/ownership'
import { findRecord, forOffice, listsOf, mainOf, recordCalls } from '../../masterData/engine'
import { areaName, className, termName } from '../../masterData/contactOptions'
import { firstValuesOf } from '../../masterData/properties'
import { paged, refuse, service, type Fields } from '../../service'
import { applyDueApplications } from '../../storeTerminal/effects'
import { customerArea, customerAreaId, customers, type Customer } from '../../world/customers'
import { itemOf } from '../../masterData/dataDictionary'

const row = ({ id, contactName, contactCode, creditMgt, status }: Customer) => ({
  id,
  contactId: id,
  contactName,
  contactCode,
  creditMgt,
  status,
})

/** A customer as the customer's page loads it. */
function wholeRecord({ taxMode, banks: _banks, ...customer }: Customer): Fields {
  const defaults = {
    ouId: 3,
    contactFullName: customer.contactName,
    contactWorkPropertyId: [1],
    customerClassid: 2,
    opAreaId: 11,
    paymentTermId: 1031,
    operatingStatus: 2,
    isSupplier: 1,
    isCustomer: 1,
    remark: '',
  }
  const record: Fields = { ...defaults, ...mainOf(customerKind, customer as Customer), taxComputationMode: taxMode }
  return {
    ...record,
    ouId_OuName: '示范零售',
    customerGradeidName: className(record.customerClassid),
    opAreaId_AreaName: areaName(record.opAreaId),
    paymentTermName: termName(record.paymentTermId),
    contactWorkPropertyIdTValue: record.contactWorkPropertyId
      .map((value: unknown) => itemOf('CustomerWorkProperty', value)?.itemName)
      .join(','),
    statusTValue: Number(record.status) ? '启用' : '停用',
  }
}
const paymentTerm = { customPaymentTermId: 1031, customPaymentTermName: '月结30天' }

export default service('everybody', {
  /** The chain's people choose among all customers; customers find only themselves. */
  GetCustomerPage(request) {
    applyDueApplications(request)
    const { input, world } = request
    const known = customers(world).filter(({ id }) => owns(request, { customerId: id, isChains: true }))
    return paged(
      fitting(withStatus(known.map(wholeRecord), input), input, {
        // Requests to open a shop use the correct spelling, all others `serachKey`.
        ...(input.url === 'applicationOpen' && { searchKey: like('contactCode', 'contactName') }),
        serachKey: like('contactCode', 'contactName'),
        contactName: like('contactName'),
        ouId: among('ouId'),
        ouIds: among('ouId'),
      }).map((customer) => row(customer as Customer)),
      input,
    )
  },
  GetAllCustomer: forOffice((request) => {
    applyDueApplications(request)
    const { input, world } = request
    const rules = {
      filter: like('contactCode', 'contactName'),
      contactCode: like('contactCode'),
      contactName: like('contactName'),
      ouIds: among('ouId'),
      opAreaId: among('opAreaId'),
      contactClassIds: among('customerClassid'),
    }
    return pageOf(
      sorted(withStatus(fitting(customers(world).map(wholeRecord), input, rules), input), input.sorting),
      input,
      (record) => record,
    )
  }),
  Get: forOffice(({ input, world }) => wholeRecord(findRecord(customerKind, world, input.id))),
  ...recordCalls(customerKind),
  GetContactDetail(request) {
    const { input, world } = request
    const customer =
      (owns(request, { customerId: input.id, isChains: true }) &&
        customers(world).find(({ id }) => id === Number(input.id))) ||
      refuse('客户不存在')
    const lists = listsOf(customerKind, customer)
    const { taxMode, priceMode, banks, contactPerson, phone, completeAddress } = customer
    const shipping = {
      ...customerArea,
      transportMethodId: 1,
      transportMethodName: '汽运',
      logisticsId: 801,
      logisticsName: '迅达物流',
    }
    return {
      basContactAttachmentDtos: lists.basContactAttachmentDtos,
      contactOu_ChildTable: lists.contactOu_ChildTable,
      contactProperty: customer.sent ? lists.contactProperty : firstValuesOf(4),
      contact_MainTable: {
        ...row(customer),
        phone,
        opAreaId: 11,
        opAreaId_AreaName: areaName(11),
        adAreaId: customerAreaId,
        ouId: world.group.ouId,
        customTaxComputationMode: taxMode,
        customPriceMode: priceMode,
        ...paymentTerm,
      },
      contactBanks_ChildTable: banks.map((bank, index) => ({
        ...bank,
        isDefault: !index,
        pirceDecimal: 2,
        amountDecimal: 2,
      })),
      contactAddresses_ChildTable: lists.contactAddresses_ChildTable.length
        ? lists.contactAddresses_ChildTable
        : [
            {
              id: customer.id * 10,
              isDefault: true,
              contactPerson,
              phone,
              moblie: phone,
              completeAddress,
              stockId: 0,
              ...shipping,
            },
          ],
    }
  },
})
