import { among, fitting, like, pageOf } from '../../engine/list'
import { refuse, service, type Fields, type Request } from '../../service'
import { stocks } from '../../world/stocks'

/** The warehouses that a chooser may offer. The company's own are offered to everybody who may choose another's. */
function choices({ input, world }: Pick<Request, 'input' | 'world'>) {
  const isDefective = (input.propertyIdGroup ?? []).some((property: Fields) => property.propertyCode === 'IsDefective')
  const found = fitting(stocks(world), input, {
    searchKey: like('stockCode', 'stockName'),
    stockCode: like('stockCode'),
    stockName: like('stockName'),
    ouId: among('ouId'), ouIdList: among('ouId'), ouIdArray: among('ouId'),
    customerSupplierId: among('customerSupplierId'),
    workPropertyIds: (stock, wanted) => !stock.workPropertyId || [wanted].flat().map(Number).includes(stock.workPropertyId),
  })
  const rows = found.filter((stock) => !isDefective || stock.isDefective)
  return pageOf(rows, input, (stock) => ({ ...stock, ouId_OuName: world.group.ouName, ouName: world.group.ouName, status: 1 }))
}

const addresses: Record<number, object[]> = {
  20: [{ contactPerson: '周强', moblie: '13900139020', completeAddress: '浙江省杭州市余杭区仓前街道 18 号', isDefault: true }],
  21: [
    { contactPerson: '李敏', moblie: '', phone: '0571-88001021', completeAddress: '浙江省杭州市上城区人民路 21 号后门' },
    { contactPerson: '李敏', moblie: '13900139021', completeAddress: '浙江省杭州市上城区人民路 21 号', isDefault: true },
  ],
  22: [{ contactPerson: '赵琳', moblie: '13900139022', completeAddress: '浙江省杭州市西湖区解放路 22 号' }],
}

export default service({
  GetAllForSelect: choices,
  GetRepositoryList: choices,
  GetStockDetailsById({ input, world }) {
    const stock = stocks(world).find((other) => other.id === Number(input.stockId)) ?? refuse('仓库不存在')
    const shipping = { adAreaLevel1: 330000, adAreaLevel2: 330100, adAreaLevel3: 330102, transportMethodId: 1, transportMethodName: '汽运', logisticsCompanyId: 801, logisticsCompanyName: '迅达物流' }
    return { ...stock, basStockAddressBasic: (addresses[stock.id] ?? []).map((address) => ({ ...shipping, ...address })) }
  },
})
