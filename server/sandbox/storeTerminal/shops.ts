import { areaName, shopsAsked } from '../book/requestedShops'
import { dayOf } from '../world/clock'
import type { Branch } from '../world/branches'
import { fitting, like, pageOf, withStatus } from '../engine/list'
import type { Request } from '../service'
import type { World } from '../world'
import { customers } from '../world/customers'

/** The area of a shop, from its province down. */
export const placeOf = ({ areaId }: Pick<Branch, 'areaId'>) =>
  ({ 12: '上海市>上海市>黄浦区', 13: '江苏省>南京市>玄武区' })[areaId] ?? '浙江省>杭州市>上城区'

/** A shop with its delivery address and the customer who pays. The online shop has none. */
function shopRow(world: World, { clerks, sent: _sent, ...shop }: Branch) {
  const customerSupplierId = shop.customerSupplierId || (shop.isOnline ? 0 : 527)
  // Only shops with a till have a record in which they can be disabled.
  const status = shop.closed > dayOf(Date.now()) ? Number(world.shops.find(({ id }) => id === shop.id)?.status ?? 1) : 0
  return {
    ...shop,
    status,
    statusTValue: status ? '启用' : '停用',
    operatingStatus: status ? 2 : 4,
    operatingStatusTValue: status ? '营业' : '撤店',
    openingDate: '2020-05-01T00:00:00.000Z',
    opAreaId: shop.areaId,
    opAreaName: areaName(shop.areaId),
    manager: clerks[0]?.employeeName ?? '李敏',
    phone: '0571-88880000',
    mobile: '13800138000',
    shopAddress: `${shop.shopName.replace('店', '')} 1 号`,
    adAreaIdFullName: placeOf(shop),
    customerSupplierId,
    customerSupplierName: customers(world).find(({ id }) => id === customerSupplierId)?.contactName ?? '',
  }
}

/** The shops for which goods or repairs can be requested, and those that may be closed. */
export const shopsToSupply = {
  routes: ['materialReq', 'storeDecorationReqOrder', 'stPropApplicationForm', 'RepairBill', 'cancellingApplyPage'],
  list(request: Request) {
    const matchingShops = fitting(shopsAsked(request), request.input, {
      shopCode: like('shopCode'),
      searchKey: like('shopName', 'shopCode'),
    })
    // The latest shops come first, so S110 is above S11.
    const rows = matchingShops.toReversed().map((shop) => shopRow(request.world, shop))
    return pageOf(withStatus(rows, request.input), request.input, (row) => row)
  },
}
