import { paged, refuse, service } from '../../service'
import { currencies } from '../../till/tills'

export default service('everybody', {
  GetAll: ({ input }) => paged(currencies, input),
  GetCurrencyByOu: () => currencies[0],
  Get: ({ input }) => currencies.find(({ id }) => id === Number(input.id)) ?? refuse('货币不存在'),
})
