import type { Text } from '@/api'
import { safeJsonParse } from '@/common'
import type { Commission, Promotion } from './ask'

export type PromoKind = 'bundle' | 'wholeOrder' | 'exchange'

/** For members only, or for everybody; undefined if not specified. */
export const crowdOf = ({ applyCrowd }: Pick<Promotion, 'applyCrowd'>): 'members' | 'everybody' | undefined =>
  applyCrowd ? (applyCrowd.includes('会员') ? 'members' : 'everybody') : undefined

/** The differences between the cards: their tags, and what stands left and right. */
export const promoCards: Record<
  PromoKind,
  {
    kind: Text
    tag?: (data: Promotion) => string | undefined
    title: (data: Promotion) => string | undefined
    name: (data: Promotion) => string | undefined
  }
> = {
  bundle: { kind: ['bundleOffer', '组合促销'], title: () => undefined, name: () => undefined },
  wholeOrder: {
    kind: ['wholeOrderOffer', '整单促销'],
    tag: ({ promotionMode }) => promotionMode,
    title: ({ wholeActTitle }) => wholeActTitle,
    name: ({ wholeActName }) => wholeActName,
  },
  exchange: {
    kind: ['exchangeOffer', '换购促销'],
    tag: ({ exchRule }) => exchRule,
    title: () => undefined,
    name: ({ exchName }) => exchName,
  },
}

/** The levels of a bundle, each in words. Text that can't be read counts as no levels. */
export function levelsOf({ discountAmount }: Pick<Promotion, 'discountAmount'>): string[] {
  const levels: unknown = safeJsonParse(discountAmount ?? '')
  if (!Array.isArray(levels)) return []
  return levels.map((level) =>
    level && typeof level === 'object'
      ? Object.values(level as object)
          .filter((value) => ['string', 'number'].includes(typeof value))
          .join(' ')
      : String(level),
  )
}

/** The commission for a piece: a part of its price, or an amount. */
export function drawOf({ itemCode, drawValue }: Pick<Commission, 'itemCode' | 'drawValue'>) {
  const value = Number.parseFloat(String(drawValue ?? ''))
  if (itemCode === 'PercentAmount')
    return { isPercent: true, text: Number.isNaN(value) ? '0' : (value * 100).toFixed(2) }
  return { isPercent: false, text: Number.isNaN(value) ? '0.00' : value.toFixed(2) }
}
