import { computed, ref } from 'vue'
import { events } from '@/platform'
import { kept, setButtonPermission, state, type ButtonPermission } from '@/store'
import type { GuessedRights } from './assumed'
import { call } from './call'
import { showError } from './showError'

/** The rights for the chain's own documents are requested with its own router header. */
const isChains = (url: string) => /^(ShopDecorate\w+Form|PreOpeningShop)$/.test(url)
/**
 * The user's rights on a page, as the service returns them. Those of a till are 1 and 0, and an empty one says nothing.
 */
export async function rightsOn(url: string) {
  const query = { ...(isChains(url) && { appFirstScreen: true }), url }
  const options = { lastKnown: true }
  const answer = await call.get<object | null>('basicPort', 'ModuleManagement/GetButtonPermission', query, options)
  const rights: ButtonPermission = {}
  for (const [right, said] of Object.entries(answer ?? {}))
    if (said !== null && said !== '') rights[right] = !['false', '0'].includes(String(said))
  return rights
}

/** The user's rights on a page; undefined when they can't be loaded, after the user has been informed. */
export async function GET_BUTTON_PERMISSION(pageKey: string) {
  try {
    return await rightsOn(pageKey)
  } catch (error) {
    showError(error)
    return undefined
  }
}

/** Loads a page's rights into the shared state. */
export async function getButtonPermission(pageKey: string) {
  const asker = kept.userId.get()
  const data = await rightsOn(pageKey)
  // Somebody else may have signed in since, and asks anew.
  if (kept.userId.get() === asker) setButtonPermission({ url: pageKey, data })
}

let guessed: GuessedRights = {}
/** Sets the guesses of `assumed.ts`. They are loaded with the table of all pages, since sign-in needs no rights. */
export const setGuessedRights = (table: GuessedRights) => void (guessed = table)

/** Whether the user may do something on a page, by what is known of the rights there. Before anything is known, nobody may. */
export function grants(pageKey: string, knownRights: ButtonPermission | null | undefined, right: string): boolean {
  if (!knownRights) return false
  const guess = guessed[pageKey]?.[right] ?? guessed[pageKey]?.['*'] ?? false
  return knownRights[right] ?? (typeof guess === 'string' ? grants(pageKey, knownRights, guess) : guess)
}

/**
 * The rights of one page. An action needs a yes (see `grants`), both in its handler and for its button; something is hidden only
 * by an explicit no.
 */
export function useRights(pageKey: string) {
  const knownRights = computed((): ButtonPermission | undefined => state.buttonPermissionMap[pageKey])
  const hasFailed = ref(false)
  let request: Promise<unknown> | undefined

  /** Loads the rights unless they are known. */
  async function load() {
    if (knownRights.value) return
    request ??= getButtonPermission(pageKey)
      .catch((error) => {
        hasFailed.value = true
        showError(error)
      })
      .finally(() => (request = undefined))
    await request
  }
  void load()
  // Requests on their way may still use the old token; they are repeated when they fail.
  events.on('TOKEN_UPDATED', () => void Promise.resolve(request).then(load))

  return {
    load,
    rights: knownRights,
    failed: computed(() => hasFailed.value && !knownRights.value),
    can: (action: string) => grants(pageKey, knownRights.value, action),
    isHidden: (field: string) => knownRights.value?.[field] === false,
  }
}

/** The rights to see cost prices. */
export type PriceRight = 'Price' | 'RetailPrice' | 'SettlementPrice' | 'Discount' | 'Money'

/** The users who may see the prices of a kind of bill, and what other users see instead. */
export interface PriceRule {
  /** "granted": only users with the right. "notRefused": all except those to whom it is refused. */
  seenBy: 'granted' | 'notRefused'
  /** Shown in place of a price; "**" by default. */
  masks?: Partial<Record<PriceRight, string>>
}

/** The prices as the user may see them. Without a rule everybody sees them. */
export function pricesFor({ can, isHidden }: Pick<ReturnType<typeof useRights>, 'can' | 'isHidden'>, rule?: PriceRule) {
  const sees = (right: PriceRight) => !rule || (rule.seenBy === 'granted' ? can(right) : !isHidden(right))
  return {
    sees,
    /** The price, or its mask. */
    priceOrMask: <T>(right: PriceRight, price: T) => (sees(right) ? price : (rule?.masks?.[right] ?? '**')),
  }
}
