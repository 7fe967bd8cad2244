import { shallowRef } from 'vue'
import { call, showError } from '@/api'
import { toast, withLoading } from '@/platform'
import type { ScanQuestion, ScanVerdict } from '../questions/keys'
import type { Bill, BillHeader } from '../bill/kind'
import type { OpenQuantity } from './sourceVerdict'

interface SourceRules {
  /** Names the bill's own kind in the back end's checks. */
  billType: number
  /** The number of the source; nothing for a bill without one. */
  billCode: () => string | undefined
  /** The bill was created with all pieces of another one, whose open quantities can't be requested. */
  cameFilled?: () => boolean
  /** Goods may be entered though the source has nothing left. */
  mayBeEmpty?: () => boolean
  verdict: (question: ScanQuestion, open: OpenQuantity[]) => ScanVerdict
  /** The message for a scan when the source can't be read. Without it the piece may go on: it is checked again later. */
  unread?: () => string
}

/** The quantities that are still open on the bill that this one was made from. */
export function useSource<H extends BillHeader>(
  { t }: Pick<Bill<H>, 't'>,
  { billType, billCode, cameFilled = () => false, mayBeEmpty = () => true, verdict, unread }: SourceRules,
) {
  const openQuantities = shallowRef<OpenQuantity[]>()

  /** Loads the open quantities. Returns whether to go on, and shows the user why not. */
  async function load() {
    const source = billCode()
    if (!source) return true
    try {
      const request = { billCode: source, billType }
      openQuantities.value = await withLoading(
        t('loading', '加载中'),
        async () =>
          (await call.post<OpenQuantity[] | null>('inventoryPort', 'PublicManagement/SbillDateQuery', request)) ?? [],
      )
    } catch (error) {
      showError(error)
      return false
    }
    if (mayBeEmpty() || openQuantities.value.some((row) => row.qty !== 0)) return true
    toast(t('noMoreSourceQty', '来源单没有更多可添加数量了！'))
    return false
  }

  return {
    load,
    exists: () => !!billCode() || cameFilled(),
    /** Whether all of the source has been taken, by this bill or others. */
    isUsedUp: () => !!openQuantities.value?.length && openQuantities.value.every(({ qty }) => qty <= 0),
    /**
     * Whether more of a line's goods may be taken. If a source doesn't answer there is no limit, except for the pieces
     * that the bill was created with.
     */
    hasMore: (id: number, hasPieces: boolean) =>
      openQuantities.value?.length
        ? openQuantities.value.some(({ skuId, qty }) => skuId === id && qty > 0)
        : !(cameFilled() && hasPieces),
    /** May this quantity be scanned? */
    async validate(question: ScanQuestion): Promise<ScanVerdict> {
      if (!billCode()) return {}
      // The open quantities are lost when the scan page is reloaded.
      if (!openQuantities.value) await load()
      if (openQuantities.value) return verdict(question, openQuantities.value)
      return unread ? { isSuccess: false, failedMsg: unread() } : {}
    },
  }
}
