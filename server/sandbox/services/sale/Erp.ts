import { Plain, refuse, service } from '../../service'
import { ownsCustomer } from '../../storeTerminal/requestedSupplies'
import { customers } from '../../world/customers'

/** A customer's balances, by the account: below 0 the customer owes money. */
const balances: Record<string, (id: number) => number> = {
  ZH5: (id) => (id % 7) * 300,
  ZH1: (id) => 1250.5 - (id % 5) * 900,
  ZH6: () => 20_000,
}

export default service(['APP-StoreTerminal'], {
  GetAccAmoutForErp(request) {
    const { input, world } = request
    const customer =
      customers(world).find(({ contactCode }) => contactCode === input.vendcustCode) ?? refuse('客户不存在')
    if (!ownsCustomer(request, customer.id)) refuse('客户不存在')
    const balance = balances[String(input.accountCode)]
    // One customer's deposit was never entered.
    if (!balance || (customer.id === 523 && input.accountCode === 'ZH6'))
      return new Plain({ successlist: [], errmsg: '账户不存在' })
    return new Plain({ successlist: [{ accAmout: balance(customer.id) }], errmsg: '' })
  },
})
