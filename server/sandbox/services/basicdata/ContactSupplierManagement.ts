import { fitting, like } from '../../engine/list'
import { paged, refuse, service } from '../../service'
import { taxRateOf } from '../../wholesale/prices'
import { suppliers, type Contact } from '../../world/suppliers'
import { itemOf } from './DataDictionary'

const row = ({ id, contactName }: Contact) => ({ id, contactName, contactCode: `GY${id}`, status: 1 })

export default service({
  GetSupplierPage({ input, world, user }) {
    // 1 is a logistics company.
    const isLogistics = Number(input.contactWorkPropertyId) === 1
    const found = suppliers(world).filter((contact) => contact.isLogistics === isLogistics && (!user.contactId || contact.id === user.contactId))
    return paged(fitting(found.map(row), input, { searchKey: like('contactCode', 'contactName') }), input)
  },
  /** Type 1 asks for a customer. */
  GetTaxRate: ({ input, world }) =>
    (input.productIds as number[]).map((productId) => ({ productId, taxRate: Number(input.type) === 1 ? taxRateOf(world, input.contactId, productId) : 13 })),
  GetContactDetail({ input, world }) {
    const contact = suppliers(world).find(({ id }) => id === Number(input.id)) ?? refuse('供应商不存在')
    const { taxMode = '', priceMode = '', paymentTermId = '', workProperties = [], banks = [] } = contact
    const address = { contactPerson: '陈工', moblie: `13700137${contact.id}`, completeAddress: '浙江省绍兴市柯桥区轻纺大道 6 号', isDefault: true }
    return {
      contact_MainTable: {
        ...row(contact), contactWorkPropertyId: workProperties, taxComputationMode: taxMode, paymentTermId,
        priceMode, priceModeTValue: itemOf('BAS_PriceMode', priceMode)?.itemName ?? '',
      },
      contactAddresses_ChildTable: [address],
      contactBanks_ChildTable: banks.map(({ currencyId, computation, isDefault }) => ({
        settlementCurrencyId: currencyId, amountComputationMode: computation, isDefault: Number(isDefault),
        amountComputationModeTValue: itemOf('BAS_AmountComputationMode', computation)?.itemName ?? '',
      })),
    }
  },
})
