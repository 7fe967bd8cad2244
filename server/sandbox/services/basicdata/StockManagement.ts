import { among, fitting, like, pageOf, sorted, withStatus } from '../../engine/list'
import { findRecord, recordCalls, recordOf } from '../../masterData/engine'
import { areaName } from '../../masterData/contactOptions'
import { stockKind } from '../../masterData/shops'
import { only, service, type Fields, type Request } from '../../service'
import { equipment } from '../../world/machines'
import { companyName } from '../../world/organisations'
import { stocks, type Stock } from '../../world/stocks'
import { itemOf } from '../../masterData/dataDictionary'

const rowOf = ({ sent, ...place }: Stock) => ({
  ...place,
  ouId_OuName: companyName(place.ouId),
  ouName: companyName(place.ouId),
  statusTValue: Number(place.status) ? '启用' : '停用',
  opAreaId: sent?.opAreaId ?? 11,
  opAreaId_AreaName: areaName(sent?.opAreaId ?? 11),
  workPropertyIdTValue: itemOf('ShopWorkProperty', place.workPropertyId)?.itemName ?? '',
})

/** The warehouses to choose from. Everybody who may choose other warehouses also gets the company's own. */
function choices({ input, world }: Pick<Request, 'input' | 'world'>) {
  const isDefective = (input.propertyIdGroup ?? []).some((property: Fields) => property.propertyCode === 'IsDefective')
  const [central] = stocks(world)
  const houses = equipment(world)
    .warehouses.filter(({ ouId }) => [input.ouIdList].flat().map(Number).includes(ouId))
    .map((place) => ({ ...central, ...place, stockCode: `CK${place.id}` }))
  const matchingStocks = fitting(
    [...stocks(world), ...houses].filter(({ status }) => Number(status)),
    input,
    {
      searchKey: like('stockCode', 'stockName'),
      stockCode: like('stockCode'),
      stockName: like('stockName'),
      ouId: among('ouId'),
      ouIdList: among('ouId'),
      ouIdArray: among('ouId'),
      customerSupplierId: among('customerSupplierId'),
      workPropertyIds: (stock, wanted) =>
        !stock.workPropertyId || [wanted].flat().map(Number).includes(stock.workPropertyId),
    },
  )
  // -1 means every type, 0 central warehouses.
  const ofType =
    Number.isInteger(input.stockTypeId) && input.stockTypeId >= 0
      ? matchingStocks.filter(({ stockTypeId }) => stockTypeId === input.stockTypeId)
      : matchingStocks
  const rows = ofType.filter((stock) => !isDefective || stock.isDefective)
  return pageOf(rows, input, ({ id, stockCode, stockName, stockTypeId, ouId }) => ({
    id,
    stockCode,
    stockName,
    stockTypeId,
    ouId,
    ouId_OuName: companyName(ouId),
  }))
}

/** An address may lie in another district than its warehouse. */
const addresses: Record<number, object[]> = {
  20: [
    {
      adAreaLevel3: '余杭区',
      addressId: 330110,
      contactPerson: '周强',
      moblie: '13900139020',
      completeAddress: '浙江省杭州市余杭区仓前街道 18 号',
      isDefault: true,
    },
  ],
  21: [
    {
      contactPerson: '李敏',
      moblie: '',
      phone: '0571-88001021',
      completeAddress: '浙江省杭州市上城区人民路 21 号后门',
    },
    {
      contactPerson: '李敏',
      moblie: '13900139021',
      completeAddress: '浙江省杭州市上城区人民路 21 号',
      isDefault: true,
    },
  ],
  22: [
    {
      adAreaLevel3: '西湖区',
      addressId: 330106,
      contactPerson: '赵琳',
      moblie: '13900139022',
      completeAddress: '浙江省杭州市西湖区解放路 22 号',
    },
  ],
}

export default service('everybody', {
  GetAllForSelect: choices,
  /** All warehouses, for their own list. */
  GetRepositoryList: only(['ShopTools', 'APP-BasicData'], ({ input, world }) => {
    const rules = {
      searchKey: like('stockCode', 'stockName'),
      stockCode: like('stockCode'),
      stockName: like('stockName'),
      ouIdArray: among('ouId'),
      opAreaId: among('opAreaId'),
      workPropertyId: among('workPropertyId'),
    }
    const rows = stocks(world).map((place) => rowOf(place))
    return pageOf(sorted(withStatus(fitting(rows, input, rules), input), input.sorting), input, (row) => row)
  }),
  GetStockDetailsById: only(['ShopTools', 'WholesaleApp', 'supplyChainApp', 'APP-BasicData'], ({ input, world }) => {
    const stock = findRecord(stockKind, world, input.stockId)
    if (stock.sent) return { ...recordOf(stockKind, stock), ...rowOf(stock) }
    const shipping = {
      adAreaLevel1: '浙江省',
      adAreaLevel2: '杭州市',
      adAreaLevel3: '上城区',
      ...{ proId2: 330000, cityId2: 330100, addressId: 330102 },
      transportMethodId: 1,
      transportMethodName: '汽运',
      logisticsCompanyId: 801,
      logisticsCompanyName: '迅达物流',
    }
    return {
      ...rowOf(stock),
      stockFullName: stock.stockName,
      adAreaId: 330102,
      basStockAddressBasic: (addresses[stock.id] ?? []).map((address) => ({ ...shipping, ...address })),
    }
  }),
  ...recordCalls(stockKind),
})
