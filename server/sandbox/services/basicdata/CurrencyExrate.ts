import { service } from '../../service'
import { currencies } from '../../till/tills'

const worthOf = (id: unknown) => currencies.find((currency) => currency.id === Number(id))?.fixExrateValue

export default service('everybody', {
  /** The exchange rate of two currencies, or nothing without one. Mode 1 multiplies amounts by it. */
  GetCurrencyExrateByOuId({ input }) {
    const [source, target] = [worthOf(input.sourceCurrencyId), worthOf(input.targetCurrencyId)]
    return source && target ? { exrateValue: source / target, exrateModeId: 1 } : null
  },
})
