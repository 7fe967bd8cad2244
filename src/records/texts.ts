import { inject, provide, type InjectionKey } from 'vue'
import { useTexts, type Translate } from '@/api'

const key: InjectionKey<Translate> = Symbol('texts of a record')

/** The texts of a record's page and its rows. By default those of store affairs. */
export function useRecordTexts(own?: Translate): Translate {
  const t = own ?? inject(key, undefined) ?? useTexts('inForShopTools', 'ShopTools')
  if (own) provide(key, own)
  return t
}
