import { service } from '../../service'
import { currencies } from '../../till/tills'

const worthOf = (id: unknown) => currencies.find((currency) => currency.id === Number(id))?.fixExrateValue

export default service('everybody', {
  /** What one currency is worth in the other; nothing where no rate is settled. 1: amounts are multiplied by it. */
  GetCurrencyExrateByOuId({ input }) {
    const [source, target] = [worthOf(input.sourceCurrencyId), worthOf(input.targetCurrencyId)]
    return source && target ? { exrateValue: source / target, exrateModeId: 1 } : null
  },
})
