/*
 * Edits a copy of a transfer's header handed over in page storage, and puts the copy into
 * `setInventoryPageBack` once it is confirmed. Without stored data it starts from a new header and
 * the default parameters. For shop and customer users, `open` then reads further parameters and
 * fills in their own stocks.
 */
import { reactive } from 'vue'
import { GET_SYSTEM_PARAM, showError } from '@/api'
import { useHeaderCopy } from '@/bills'
import { useScope } from '@/store'
import { moreLocks } from './fieldLocks'
import { setInventoryPageStorage, setInventoryPageBack } from './kept'
import { ownSides } from './ownSides'
import { transferOut } from './transferOut'
import { useTransferHeader } from './useTransferHeader'

/** All of a transfer's header, as a copy that counts once it is confirmed. */
export function useMore() {
  const scope = useScope()
  // Read, not taken: after a reload the page shows the same again.
  const given = setInventoryPageStorage.get()
  const parameters = reactive({ ...transferOut.parameters.own, ...given?.defaParams.systemParams })
  const more = useHeaderCopy(given?.data ?? transferOut.newHeader(), !!given?.isModifiable, (edited) => setInventoryPageBack.set(edited))
  const { form } = more

  const header = useTransferHeader(form, { parameters: () => parameters, scope, locks: moreLocks, ouChanged: () => {} })

  async function open() {
    if (!scope.isStore && !scope.isCustomer) return
    const isCustomers = scope.isCustomer || scope.shop?.shopWorkPropertyid === 1
    try {
      const { KC0022, KC0025 = '0' } = await GET_SYSTEM_PARAM({ ouId: scope.ouId })
      // KC0022 is taken over only for customers and only if it has a value; otherwise
      // `Object.assign` skips the falsy argument.
      Object.assign(parameters, { KC0025 }, isCustomers && KC0022 && { KC0022 })
      if (!scope.shop || form.header.id) return
      // Only stocks are taken from the sides here: a stock on side `out` fills `outStockId` and
      // `outStockName`.
      for (const [side, { stock }] of Object.entries(ownSides({ ...parameters, KC0072: '0' }, scope, []))) {
        if (stock) Object.assign(form.header, { [`${side}StockId`]: stock.id, [`${side}StockName`]: stock.name })
      }
    } catch (error) {
      showError(error)
    }
  }
  void open()

  return { more, header }
}
