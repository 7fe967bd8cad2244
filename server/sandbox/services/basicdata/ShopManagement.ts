import { among, fitting, like, pageOf, sorted, withStatus } from '../../engine/list'
import { companiesAsked, shopsAsked } from '../../book/requestedShops'
import { branches } from '../../world/branches'
import { findRecord, recordCalls, recordOf } from '../../masterData/engine'
import { areaName } from '../../masterData/contactOptions'
import { shopKind } from '../../masterData/shops'
import { paged, service, type Fields, only, type Access, type Request } from '../../service'
import { owns } from '../../engine/ownership'
import { atTill } from '../../till/access'
import { shopShare } from '../../till/tills'
import { shopOpening } from '../../storeTerminal/applications'
import { storeOpening } from '../../chain/newStores'
import { openShops } from '../../masterData/approvals'
import { applyDueApplications } from '../../storeTerminal/effects'
import { shopsToSupply } from '../../storeTerminal/shops'
import { newShop, type Shop } from '../../world/shops'
import { stocks } from '../../world/stocks'
import { itemOf } from '../../masterData/dataDictionary'

/** The shops share the income from wallets with the chain. */
const shopPropertys = [
  { propertyCode: 'UnionPayAccountAllocationSettings', propertyValueCode: 'open' },
  { propertyCode: 'SubMerchantAccountSharing', propertyValueCode: 'SM01' },
  { propertyCode: 'StoreDistributionRatio', propertyValueCode: String(shopShare) },
  // The monthly rent.
  { propertyCode: 'DPZJ', propertyValueCode: '18000' },
]

/** The till also needs the shop's area. */
const withArea = ({ sent: _sent, ...shop }: Shop) => ({ ...shop, opAreaId: 1, opAreaCode: 'HZ' })
const choice = ({ id, shopCode, shopName }: Shop) => ({ id, shopCode, shopName })
const isOffered = ({ status = 1 }: Shop) => !!Number(status)

/** What the page shows for a shop that was never saved. */
const defaultsOf = ({ id, shopName }: Shop) => ({
  ouId: 3,
  ouName: '示范零售',
  status: 1,
  operatingStatus: 2,
  opAreaId: 11,
  shopFullname: `示范零售${shopName}`,
  shopAddress: `杭州市${shopName.replace('店', '')} 1 号`,
  phone: '0571-88880000',
  mobile: '13800138000',
  openingDate: '2020-05-01T00:00:00.000Z',
  longitude: 120.16,
  latitude: 30.25,
  // The last shop has an area only in its contact.
  adAreaId: id === 13 ? 0 : 330102,
})
const contact = {
  id: 1,
  contactPerson: '李敏',
  mobile: '13800138002',
  phone: '',
  position: '店长',
  sex: 2,
  adAreaLevel1: '浙江省',
  adAreaLevel2: '杭州市',
  adAreaLevel3: '滨江区',
  isDefault: true,
  remark: '',
}

function wholeRecord(shop: Shop) {
  const record = {
    ...(!shop.sent && { ...defaultsOf(shop), shopContacts: [contact] }),
    ...recordOf(shopKind, shop),
  } as ReturnType<typeof defaultsOf> & Shop & { shopContacts: object[]; shopPropertys: object[] }
  return {
    ...record,
    shopPropertys: shop.sent ? record.shopPropertys : shopPropertys,
    shopContacts: shop.sent ? record.shopContacts : [contact],
    opAreaName: areaName(record.opAreaId),
    statusTValue: Number(record.status) ? '启用' : '停用',
    operatingStatusTValue: itemOf('BAS_OperatingStatus', record.operatingStatus)?.itemName ?? '',
    shopWorkPropertyidTValue: itemOf('ShopWorkProperty', record.shopWorkPropertyid)?.itemName ?? '',
  }
}

/** Reports choose among all shops. They send their own name, or a customer (0 for all). */
const isReport = ({ routeName, customerSupplierId }: Fields) =>
  routeName ? !['MPOS', 'logqueryReport', 'staff', 'shop'].includes(routeName) : customerSupplierId !== undefined

/** Only for the people of the shop. */
const ofShop: Access = { menus: 'everybody', record: ({ input }) => ({ shopId: input.id }) }

/** Passed applications become shops when somebody loads the shops. */
const openNew = (request: Request) => {
  openShops(request, shopOpening)
  openShops(request, storeOpening)
  applyDueApplications(request)
}

export default service('everybody', {
  GetAllForSelect(request) {
    openNew(request)
    const { input, world } = request
    if (isReport(input))
      return pageOf(
        fitting(shopsAsked(request), input, { searchKey: like('shopName', 'shopCode') }),
        input,
        ({ clerks: _clerks, ...shop }) => ({ ...shop, opAreaId: shop.areaId, operatingStatus: 2 }),
      )
    const companies = companiesAsked(input)
    const inCompanies = branches(world).filter(({ ouId }) => !companies || companies.includes(ouId))
    const offered = world.shops.filter((shop) => isOffered(shop) && inCompanies.some(({ id }) => id === shop.id))
    return paged(
      fitting(offered, input, {
        searchKey: like('shopName', 'shopCode'),
        stockIds: among('stockId'),
      }).map(withArea),
      input,
    )
  },
  GetBasBanks: only(atTill(), () => [
    { bankAccountId: 1, bankAccount: '6222 0212 0001 8888', bankName: '工商银行杭州人民路支行' },
    { bankAccountId: 2, bankAccount: '6217 0015 4000 6666', bankName: '建设银行杭州西湖支行' },
  ]),
  Get: only(ofShop, ({ input, world }) => {
    // Most shops of the chain have no till here, and no record to change.
    const branch = branches(world).find(
      ({ id }) => id === Number(input.id) && !world.shops.some((shop) => shop.id === id),
    )
    return branch
      ? { ...wholeRecord(branch), ouId: world.group.ouId }
      : wholeRecord(findRecord(shopKind, world, input.id))
  }),
  GetAllShops(request) {
    openNew(request)
    const { input, world } = request
    if (shopsToSupply.routes.includes(input.routeName) || Number(input.customerSupplierId))
      return shopsToSupply.list(request)
    const visibleShops = world.shops.filter(({ id }) => owns(request, { shopId: id, isChains: true }))
    const rules = {
      searchKey: like('shopName', 'shopCode'),
      shopName: like('shopName'),
      shopCode: like('shopCode'),
      ouIds: among('ouId'),
      opAreaId: among('opAreaId'),
      shopIds: among('id'),
      shopWorkPropertyid: among('shopWorkPropertyid'),
    }
    // Of other shops the chain's people only see what they need to choose one.
    return pageOf(
      sorted(withStatus(fitting(visibleShops.map(wholeRecord), input, rules), input), input.sorting),
      input,
      (shop) => (owns(request, { shopId: shop.id }) ? shop : choice(shop)),
    )
  },
  ...recordCalls(shopKind),
  /** A shop that was never saved has its licence, a photo and the contract. */
  GetShopAttachment: only(
    ofShop,
    ({ input, world }) =>
      (wholeRecord(findRecord(shopKind, world, input.id)) as { basShopAttachmentDtos?: object[] })
        .basShopAttachmentDtos ?? [1, 3, 4].map((attachmentType) => ({ id: attachmentType, attachmentType })),
  ),
  /** The shops and warehouses for which a store user works. */
  GetCurrentUserShop: ({ user, world }) => [
    ...world.shops.filter((shop) => isOffered(shop) && user.shopIds.includes(shop.id)),
    ...stocks(world)
      .filter(({ id }) => user.stockIds?.includes(id))
      .map(({ id, stockName, stockCode }) => ({
        ...newShop(id, stockName, id),
        shopCode: stockCode,
        shopWorkPropertyid: 0,
        customerSupplierId: 0,
        stockName,
        type: 1,
      })),
  ],
})
