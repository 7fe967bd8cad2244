import { useTexts, type Translate } from '@/api'

export type { Text } from '@/api'

/** The texts of bills: their own pack first, then that of store affairs. */
export function useBillTexts(pack = 'inForShopTools'): Translate {
  const own = useTexts(pack)
  const common = useTexts('ShopTools')
  return (key, fallback, ...values) => own(key, '', ...values) || common(key, fallback, ...values)
}
