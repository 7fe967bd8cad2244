import { fitting, like } from '../../engine/list'
import { paged, refuse, service } from '../../service'
import { customers, type Customer } from '../../world/customers'

const row = ({ id, contactName, creditMgt }: Customer) => ({ id, contactId: id, contactName, contactCode: `KH${id}`, creditMgt, status: 1 })
const paymentTerm = { customPaymentTermId: 1, customPaymentTermName: '月结30天' }

export default service({
  GetCustomerPage: ({ input, world }) => paged(fitting(customers(world).map(row), input, { searchKey: like('contactCode', 'contactName') }), input),
  GetContactDetail({ input, user, world }) {
    const isHis = user.platformType !== 5 || user.userContacts.some(({ contactId }) => contactId === Number(input.id))
    const customer = (isHis && customers(world).find(({ id }) => id === Number(input.id))) || refuse('客户不存在')
    const { taxMode, priceMode, banks, contactPerson, phone, completeAddress } = customer
    const shipping = { adAreaLevel1: '浙江省', adAreaLevel2: '宁波市', adAreaLevel3: '鄞州区', transportMethodId: 1, transportMethodName: '汽运', logisticsId: 801, logisticsName: '迅达物流' }
    return {
      contact_MainTable: { ...row(customer), ouId: world.group.ouId, customTaxComputationMode: taxMode, customPriceMode: priceMode, ...paymentTerm },
      contactBanks_ChildTable: banks.map((bank, index) => ({ ...bank, isDefault: !index, pirceDecimal: 2, amountDecimal: 2 })),
      contactAddresses_ChildTable: [{ id: customer.id * 10, isDefault: true, contactPerson, phone, moblie: phone, completeAddress, stockId: 0, ...shipping }],
    }
  },
})
