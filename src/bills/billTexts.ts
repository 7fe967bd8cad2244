import { useTexts, type Translate } from '@/api'

/** A text as data: its key, the Chinese text, and what stands in its gaps. `t(...text)` reads it. */
export type Text = Parameters<Translate>

/** The texts of bills: their own pack first, then that of store affairs. */
export function useBillTexts(pack = 'inForShopTools'): Translate {
  const own = useTexts(pack)
  const common = useTexts('ShopTools')
  return (key, fallback, ...values) => own(key, '', ...values) || common(key, fallback, ...values)
}
