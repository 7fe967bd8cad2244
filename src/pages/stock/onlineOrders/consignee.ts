import { reactive } from 'vue'
import { showError } from '@/api'
import { desensitization } from './desensitization'

export const consigneeFields = ['consignee', 'consigneeMobile', 'completeAddress'] as const
export type ConsigneeField = (typeof consigneeFields)[number]

/**
 * The person who gets the goods of an order. `origin…` hold what the platform sent, `…Done` says that it has been revealed.
 */
export interface Consignee {
  /** The platform's order numbers, joined by ";". Empty for the retailer's own orders. */
  transCode?: string
  platformId: number
  shopId?: number
  /** Whether the platform hides these data. */
  isDesen?: boolean
  consignee?: string
  consigneeMobile?: string
  completeAddress?: string
  originConsignee?: string
  originConsigneeMobile?: string
  originCompleteAddress?: string
  consigneeDone?: boolean
  consigneeMobileDone?: boolean
  completeAddressDone?: boolean
}

const origins = {
  consignee: 'originConsignee',
  consigneeMobile: 'originConsigneeMobile',
  completeAddress: 'originCompleteAddress',
} as const

const stars = '******'

interface Rule {
  hides: readonly ConsigneeField[]
  /** Hides them even if the platform doesn't mark them as hidden. */
  always?: boolean
  /** Whether the platform has its own masked values, which must be requested. */
  asks?: boolean
}
type Rules = Record<number, Rule | undefined>

const byPlatform: Rule = { hides: consigneeFields, asks: true }
const nameAndAddress = ['consignee', 'completeAddress'] as const

/** The fields that are hidden, by platform: in the list, and where one order is worked on. */
export const listMasks: Rules = { 4: { hides: nameAndAddress, always: true }, 79: byPlatform, 80: byPlatform }
export const noteMasks: Rules = {
  4: { hides: nameAndAddress },
  27: { hides: consigneeFields },
  79: byPlatform,
  80: byPlatform,
}

/** The same orders with their consignees hidden. The platform's own masks are filled in once they have loaded. */
export function maskConsignee<T extends Consignee>(orders: T[], rules: Rules): T[] {
  const ordersToFill: T[] = []
  const masked = orders.map((order) => {
    const rule = order.transCode ? rules[order.platformId] : undefined
    const orderCopy = reactive({ ...order }) as T
    if (!rule || !(rule.always || order.isDesen)) return orderCopy
    for (const field of rule.hides)
      Object.assign(orderCopy, { [origins[field]]: order[field], [field]: rule.asks ? '' : stars })
    if (rule.asks) ordersToFill.push(orderCopy)
    return orderCopy
  })
  if (ordersToFill.length) {
    desensitization(ordersToFill, {
      consigneeKey: 'consignee',
      consigneeMobileKey: 'consigneeMobile',
      completeAddressKey: 'completeAddress',
      receiverNameKey: 'originConsignee',
      receiverMobileKey: 'originConsigneeMobile',
      receiverAddressKey: 'originCompleteAddress',
    })
      .catch(showError)
      // Fields that a platform doesn't send are hidden, not missing.
      .finally(() => {
        for (const order of ordersToFill) for (const field of consigneeFields) order[field] ||= stars
      })
  }
  return masked
}

const revealing = [0, 2, 4, 79, 80]

/** Whether the plain value can be requested from the platform. */
export const canReveal = (order: Consignee, field: ConsigneeField) =>
  !!order.transCode && !!order.isDesen && !order[`${field}Done`] && revealing.includes(order.platformId)

/** Requests one value as plain text. Without an answer the mask stays. */
export const reveal = (order: Consignee, field: ConsigneeField) =>
  desensitization(order, { valueKey: field, [`${field}Key`]: field }).catch(showError)
