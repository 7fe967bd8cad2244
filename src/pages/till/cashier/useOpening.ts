import { onScopeDispose, ref, shallowRef } from 'vue'
import { showError } from '@/api'
import { tellFailure } from '@/components'
import { storage, usePage } from '@/platform'
import { useTillTexts } from '@/pos/counter'
import { clearSale } from '@/pos/members'
import { findAmongHeld, isSold, resumeForgottenOrder } from '@/pos/orders'
import { followPromotions } from '@/pos/promotions'
import { followSale, mustBeFinished, setSalesman, type Employee } from '@/pos/sale'
import {
  basicData,
  isSaleForgotten,
  loadedBeside,
  restoreSale,
  saleOfOtherTill,
  startBeside,
  usualSalesman,
} from '@/pos/shift'
import { kept, state } from '@/store'
import { companions } from './companions'
import { lockTill } from './lockTill'

/**
 * Loads all that a sale needs, and restores the sale that was left open. `begin` runs in the moment in which the till
 * opens, before anything else can react to it.
 */
export function useOpening(begin: () => Promise<void>) {
  const page = usePage()
  const t = useTillTexts()
  const stage = ref<'opening' | 'open' | 'elsewhere'>('opening')
  /** The error that keeps the till from opening. */
  const failure = shallowRef<unknown>()
  const salespersons = ref<Employee[]>([])
  /** The latest attempt to open the till. The next one ends it and all that it has started, and so does leaving the page. */
  let attempt = new AbortController()
  onScopeDispose(() => attempt.abort())

  const isOurs = lockTill(() => (stage.value = 'elsewhere'))

  /**
   * Returns whether this window sells. Once the attempt is `aborted`, nothing may be started here, because nothing would
   * stop it.
   */
  async function load(attemptSignal: AbortSignal) {
    const stopAtEnd = (stop: () => void) => attemptSignal.addEventListener('abort', stop)
    if (!(await isOurs)) return false
    stage.value = 'opening'
    // Another window may have finished the sale that this one knows.
    await storage.readAgain()
    if (attemptSignal.aborted) return false
    const login = kept.posLogin.get()
    // A sale that another window has begun at another counter may have money in it: the sign-in asks what becomes of it.
    if (!login || saleOfOtherTill(login)) {
      await page.stack.redirect('/pages/mobilePOS/login/login')
      return false
    }
    state.posLogin = login
    state.hasLogin = true
    stopAtEnd(startBeside(loadedBeside))
    const employees = await basicData()
    if (attemptSignal.aborted) return false
    salespersons.value = employees
    // What was typed for a new member before any goods were scanned belongs to this customer, so the sale keeps its
    // name.
    if (!restoreSale(usualSalesman(employees))) clearSale({ keepsName: true })
    else if (mustBeFinished()) await resumeForgottenOrder()
    else if (await isSold().catch(() => false)) clearSale({ codeWasUsed: true })
    else if (isSaleForgotten()) {
      clearSale({ keepsName: true })
      setSalesman()
    } else void findAmongHeld().catch(showError)
    if (attemptSignal.aborted) return false
    stopAtEnd(followSale())
    stopAtEnd(followPromotions(showError))
    stopAtEnd(startBeside(companions(t)))
    return true
  }

  async function open() {
    stage.value = 'opening'
    failure.value = undefined
    attempt.abort()
    const thisAttempt = (attempt = new AbortController())
    try {
      if (!(await load(thisAttempt.signal))) return
    } catch (error) {
      if (thisAttempt.signal.aborted) return
      thisAttempt.abort()
      failure.value = error
      return tellFailure(error)
    }
    stage.value = 'open'
    await begin()
  }

  return { stage, failure, salespersons, open }
}
