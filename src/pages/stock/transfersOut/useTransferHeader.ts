import { call, showError, type Parameters } from '@/api'
import type { HeaderForm, TransferHeader } from '@/bills/bill'
import { transportChoices, useChoices, useSides, type SideField } from '@/bills/header'
import { patch } from '@/common'
import { stockRequest, type SelectRow } from '@/select'
import type { Scope } from '@/store'
import type { billLocks } from './fieldLocks'

interface Surroundings {
  parameters: () => Parameters
  scope: Scope
  locks: typeof billLocks
  quickStocks?: () => SelectRow[]
  /** Called when the bill's organisation has changed. */
  ouChanged: () => unknown
}

/** The type of a transfer, which depends on which of its two warehouses are of type 0. */
function moveType(out: number, into: number) {
  if (out === 0) return into === 0 ? 1 : 3
  return into === 0 ? 4 : 2
}

/** The picked fields of a transfer, on the bill and on the page with the rest of its header. */
export function useTransferHeader(
  form: HeaderForm<TransferHeader>,
  { parameters, scope, locks, quickStocks = () => [], ouChanged }: Surroundings,
) {
  const { choices, stockTypes, preset, getRceivingInfo } = useSides(form, {
    inOuName: 'inOuIdName',
    ouFollows: () => parameters().KC0072 === '1',
    isLocked: (field: SideField) =>
      locks[field]({ header: form.header, parameters: parameters(), scope, quickStocks: quickStocks().length }),
    stockRequest(field) {
      const { KC0025, KC0042, KC0072 } = parameters()
      const isSending = field === 'outStock'
      const isOwn = KC0025 === (isSending ? '0' : '1')
      const ouId = isSending ? form.header.outOuId : form.header.inOuId
      const externalFilter = isSending ? false : ''
      return stockRequest(
        field,
        {
          RouteName: 'transferOutOfStock',
          OuId: KC0072 === '0' ? ouId : '',
          containOoss: 0,
          wmsEnabled: externalFilter,
          isThirdPartyLogistics: externalFilter,
        },
        {
          contactControl: isOwn || 'out',
          shopControl: isOwn || (KC0042 !== '1' && 'byShopWorkProperty'),
          defaultStocks: quickStocks(),
        },
      )
    },
    async onChange(field): Promise<void> {
      if (field === 'outOu') await ouChanged()
      if (field === 'inOu') patch(form.header, { logisticsId: '', logisticsName: '' })
      if (field === 'inStock') await getRceivingInfo()
      if (field === 'inStock' || field === 'outStock') await getMoveType()
    },
  })

  /** Sets the type of transfer by its two warehouses. For those that weren't chosen here, the back end knows their types. */
  async function getMoveType() {
    const { outStockId: OutStock, inStockId: InStock } = form.header
    if (!OutStock || !InStock) return
    const { out, in: into } = stockTypes()
    try {
      form.header.moveTypeId =
        out === '' || into === ''
          ? await call.get<number>('inventoryPort', 'InvMoveInoutManagement/GetMoveType', { OutStock, InStock })
          : moveType(out, into)
    } catch (error) {
      showError(error)
    }
  }

  const { goSelect, isLocked } = useChoices(form, { ...choices, ...transportChoices(form, 'transferOutOfStock') })

  return { goSelect, isLocked, preset, getRceivingInfo, getMoveType }
}
