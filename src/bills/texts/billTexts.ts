import { useTexts } from '@/api'

/** The texts of bills: their own pack first, then that of store affairs. */
export const useBillTexts = (pack = 'inForShopTools') => useTexts(pack, 'ShopTools')
