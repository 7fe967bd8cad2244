import type { Translate } from '@/api'
import type { Shop } from '@/store'

const shopName = (shop: Shop) => (Number(shop.type) ? (shop.stockName ?? shop.shopName) : shop.shopName)
/** A shop and its warehouse may have the same name. */
const kindOf = (shop: Shop, t: Translate) => (Number(shop.type) ? t('warehouse', '仓库') : t('Shop', '店铺'))
/** The shops as rows to choose from. Their ids are their positions, since a shop and a warehouse may share an id. */
export const asShopChoices = (shops: readonly Shop[], t: Translate) =>
  shops.map((shop, place) => ({
    id: place,
    name: shopName(shop),
    note: [kindOf(shop, t), shop.shopCode].filter(Boolean).join(' · '),
  }))
