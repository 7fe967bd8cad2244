import { computed, ref, shallowRef, type Ref } from 'vue'
import { events } from '@/platform'
import { kept, setButtonPermission, state, type ButtonPermission } from '@/store'
import type { GuessedRights } from './assumed'
import { call } from './call'
import { showError } from './showError'

/** The rights for the chain's own documents are requested with its own router header. */
const isChains = (url: string) => /^(ShopDecorate\w+Form|PreOpeningShop)$/.test(url)
/** What the service says of a user's rights on a page. */
export const rightsOn = async (url: string) =>
  (await call.get<ButtonPermission | null>(
    'basicPort',
    'ModuleManagement/GetButtonPermission',
    { ...(isChains(url) && { appFirstScreen: true }), url },
    { lastKnown: true },
  )) ?? {}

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

type Rights = ButtonPermission | null | undefined
/** A till's answer has 1 and 0 for yes and no. */
const saidOf = (known: Rights, right: string) => (known?.[right] == null ? undefined : Number(known[right]) > 0)

let guessed: GuessedRights = {}
/** They come with the table of all pages: sign-in asks for no rights. */
export const guessRights = (table: GuessedRights) => void (guessed = table)

/** Whether these rights of a page hold an action. */
export function grants(pageKey: string, known: Rights, right: string): boolean {
  const said = saidOf(known, right)
  if (said !== undefined || !known) return !!said
  const guesses = guessed[pageKey]
  const instead = guesses?.[right] ?? guesses?.['*']
  return typeof instead === 'string' ? grants(pageKey, known, instead) : !!instead
}

/**
 * The rights of one page. An action needs a yes (see `grants`), both in its handler and for its button; something is hidden only
 * by an explicit no. A list may pass its rights to the bill that it opens, which then needs no request.
 */
export function useRights(pageKey: string, handed?: ButtonPermission) {
  const known: Ref<ButtonPermission | undefined> = handed
    ? shallowRef(handed)
    : computed(() => state.buttonPermissionMap[pageKey])
  const hasFailed = ref(false)
  let asking: Promise<unknown> | undefined

  /** Loads the rights unless they are known. */
  async function load() {
    if (known.value) return
    asking ??= getButtonPermission(pageKey)
      .catch((error) => {
        hasFailed.value = true
        showError(error)
      })
      .finally(() => (asking = undefined))
    await asking
  }
  void load()
  // Requests on their way may still use the old token; they are repeated when they fail.
  events.on('TOKEN_UPDATED', () => void Promise.resolve(asking).then(load))

  return {
    load,
    rights: known,
    failed: computed(() => hasFailed.value && !known.value),
    can: (action: string) => grants(pageKey, known.value, action),
    isHidden: (field: string) => saidOf(known.value, field) === false,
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
    shown: <T>(right: PriceRight, price: T) => (sees(right) ? price : (rule?.masks?.[right] ?? '**')),
  }
}
