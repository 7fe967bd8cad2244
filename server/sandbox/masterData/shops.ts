import { stock } from '../engine/stock'
import { orders } from '../till/orders'
import type { World } from '../world'
import { employees } from '../world/employees'
import type { Shop } from '../world/shops'
import { stocks, type Stock } from '../world/stocks'
import type { MasterKind } from './engine'

export const shopKind: MasterKind<Shop> = {
  name: '店铺',
  rows: (world) => world.shops,
  code: 'shopCode',
  title: 'shopName',
  required: { shopCode: '编码必填！', shopName: '名称必填！', stockId: '对应仓库必填！', opAreaId: '业务地区必填！' },
  blank: (id, { world }) => ({
    id,
    shopName: '',
    shopCode: '',
    shopWorkPropertyid: 0,
    customerSupplierId: 0,
    stockId: 0,
    stockName: '',
    type: 0,
    memberOuId: world.group.ouId,
    memberOuName: world.group.ouName,
    status: 0,
    operatingStatus: 0,
  }),
  lists: {
    shopContacts: 'shopContacts',
    shopPropertys: 'shopPropertys',
    shopAttachments: 'basShopAttachmentDtos',
    shopBanks: 'shopBanks',
    basShopSdCounters: 'basShopSdCounters',
  },
  write(shop, _fields, { world }) {
    for (const field of ['stockId', 'shopWorkPropertyid', 'status', 'operatingStatus', 'customerSupplierId'] as const)
      shop[field] = Number(shop[field])
    shop.stockName = stocks(world).find(({ id }) => id === shop.stockId)?.stockName ?? ''
  },
  usedBy(shop, { world }) {
    if (orders(world).some(({ shopID }) => shopID === shop.id)) return '有销售记录'
    return employees(world).some(({ shopIds }) => shopIds.includes(shop.id)) ? '还有所属职员' : undefined
  },
}

const isEmpty = (world: World, { id }: Stock) => !stock(world).skusIn(id).length

export const stockKind: MasterKind<Stock> = {
  name: '仓库',
  rows: stocks,
  code: 'stockCode',
  title: 'stockName',
  required: { stockCode: '编码必填！', stockName: '名称必填！', ouId: '业务组织必填！' },
  rule: 'CK',
  blank: (id, { world }) => ({
    id,
    stockName: '',
    stockCode: '',
    stockTypeId: 0,
    ouId: world.group.ouId,
    workPropertyId: 0,
    customerSupplierId: 0,
    isDefective: false,
    status: 1,
  }),
  lists: {
    stockAddress_ChildTable: 'basStockAddressBasic',
    stockProperty: 'stockProperty',
    stockAttachments: 'basStockAttachmentDtos',
  },
  write(place, _fields, { world }) {
    for (const shop of world.shops) if (shop.stockId === place.id) shop.stockName = place.stockName
  },
  usedBy(place, { world }) {
    if (!isEmpty(world, place)) return '还有库存'
    return world.shops.some(({ stockId }) => stockId === place.id) ? '是店铺的仓库' : undefined
  },
}
