import { computed, ref, shallowRef, type Ref } from 'vue'
import { events } from '@/platform'
import { setButtonPermission, state, type ButtonPermission } from '@/store'
import { call } from './call'
import { showError } from './showError'

/** The chain's own documents: their rights are asked for in the name of its home. */
const isChains = (url: string) => /^(ShopDecorate\w+Form|PreOpeningShop)$/.test(url)
const ask = (url: string) =>
  call.get<ButtonPermission>(
    'basicPort',
    'ModuleManagement/GetButtonPermission',
    { ...(isChains(url) && { appFirstScreen: true }), url },
    { lastKnown: true },
  )

/** What the user may do on a page; nothing when it can't be learnt, and the user has been told. */
export async function GET_BUTTON_PERMISSION(pageKey: string) {
  try {
    return await ask(pageKey)
  } catch (error) {
    showError(error)
    return undefined
  }
}

/** Loads a page's rights for every reader of the state. */
export async function getButtonPermission(pageKey: string) {
  setButtonPermission({ url: pageKey, data: (await ask(pageKey)) ?? {} })
}

/**
 * The rights of one page. Doing needs an explicit yes, in the handler as on the button; hiding needs an
 * explicit no. A list may hand its rights to the bill it opens, which then needs no request.
 */
export function useRights(pageKey: string, handed?: ButtonPermission) {
  const known: Ref<ButtonPermission | undefined> = handed
    ? shallowRef(handed)
    : computed(() => state.buttonPermissionMap[pageKey])
  const hasFailed = ref(false)
  let asking: Promise<unknown> | undefined

  /** Asks as long as the rights are unknown. */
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
  // What is on its way may still carry the old token, and is asked again when it fails.
  events.on('TOKEN_UPDATED', () => void Promise.resolve(asking).then(load))

  return {
    load,
    rights: known,
    failed: computed(() => hasFailed.value && !known.value),
    can: (action: string) => known.value?.[action] === true,
    isHidden: (field: string) => known.value?.[field] === false,
  }
}

/** The rights to see what goods cost. */
export type PriceRight = 'Price' | 'RetailPrice' | 'SettlementPrice' | 'Discount' | 'Money'

/** Who sees the prices of a kind of bill, and what the others see in their place. */
export interface PriceRule {
  /** Those whom the right is granted, or all but those whom it is refused. */
  seenBy: 'granted' | 'notRefused'
  /** Two asterisks where nothing else is said. */
  masks?: Partial<Record<PriceRight, string>>
}

/** What a user is shown of prices. Where there is no rule, everybody sees them. */
export function pricesFor({ can, isHidden }: Pick<ReturnType<typeof useRights>, 'can' | 'isHidden'>, rule?: PriceRule) {
  const sees = (right: PriceRight) => !rule || (rule.seenBy === 'granted' ? can(right) : !isHidden(right))
  return {
    sees,
    /** The price, or its mask. */
    shown: <T>(right: PriceRight, price: T) => (sees(right) ? price : (rule?.masks?.[right] ?? '**')),
  }
}
