import { paged, service } from '../../service'
import { stocks } from '../../world/stocks'

export default service({
  GetAllForSelect({ input, world }) {
    const found = stocks(world).filter((stock) => `${stock.stockCode} ${stock.stockName}`.includes(input.searchKey ?? ''))
    return paged(found.map((stock) => ({ ...stock, ouId_OuName: world.group.ouName })), input)
  },
})
