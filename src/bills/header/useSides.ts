import { reactive } from 'vue'
import { call, showError } from '@/api'
import { dialogs, withLoading } from '@/platform'
import { ouRequest, type SelectRequest, type SelectRow } from '@/select'
import type { Scope } from '@/store'
import { useBillTexts } from '../texts/billTexts'
import type { BillHeader, HeaderForm } from '../bill/kind'
import type { OwnSide } from './ownSide'
import { receivingInfo, type StockAddress } from './receivingInfo'
import type { Choice } from './useChoices'

export type Side = 'out' | 'in'
export type SideField = 'outOu' | 'outStock' | 'inOu' | 'inStock'

/** The header of a bill that goes from one warehouse to another. */
export interface TwoSided extends BillHeader {
  outOuId: number | ''
  outOuName: string
  outStockId: number | ''
  outStockName: string
  inOuId: number | ''
  /** The name of the receiving organisation. Each kind has one of these two. */
  inOuName?: string
  inOuIdName?: string
  inStockId: number | ''
  inStockName: string
}

interface SideRules {
  /** Where the header keeps the name of the receiving organisation. */
  inOuName: 'inOuIdName' | 'inOuName'
  /** The organisation follows from the chosen warehouse, instead of limiting the choice (KC0072). */
  ouFollows: () => boolean
  /** Each page has a table of its own for this; they differ on purpose. */
  isLocked: (field: SideField) => boolean
  stockRequest: (field: 'outStock' | 'inStock') => SelectRequest
  /** Called after a choice, once its fields are set; with "outOu" also if that followed from its warehouse. */
  onChange?: (field: SideField) => unknown
}

/** The two organisations and warehouses of a header, for `useChoices`. */
export function useSides<H extends TwoSided>(form: HeaderForm<H>, rules: SideRules) {
  const t = useBillTexts()
  const nameOf = { outOu: 'outOuName', inOu: rules.inOuName } as const
  /** The warehouses that were chosen here, with their types. Another one may have come with the rest of the header since. */
  const chosenStocks = reactive<Record<Side, { id: unknown; type: number | '' }>>({
    out: { id: '', type: '' },
    in: { id: '', type: '' },
  })
  const typeOf = (side: Side) =>
    chosenStocks[side].id === form.header[`${side}StockId`] ? chosenStocks[side].type : ''

  /** Lays fields over the header. */
  const set = (fields: Partial<Record<string, unknown>>) => void Object.assign(form.header, fields)

  const ou = (side: Side): Choice => ({
    isLocked: () => rules.isLocked(`${side}Ou`),
    request: () => ouRequest(`${side}Ou`),
    async take({ id, ouName }) {
      // Choosing the same organisation again keeps its warehouse.
      if (String(id) === String(form.header[`${side}OuId`])) return false
      set({ [`${side}OuId`]: id, [nameOf[`${side}Ou`]]: ouName, [`${side}StockId`]: '', [`${side}StockName`]: '' })
      await rules.onChange?.(`${side}Ou`)
    },
  })

  const stock = (side: Side): Choice => ({
    isLocked: () => rules.isLocked(`${side}Stock`),
    request: () => rules.stockRequest(`${side}Stock`),
    async take(row: SelectRow) {
      const otherStockId = side === 'out' ? form.header.inStockId : form.header.outStockId
      if (row.id === otherStockId) {
        await dialogs.alert({ title: t('Tips', '提示'), content: t('invCantSame', '调出仓库与调入仓库不能相同') })
        return false
      }
      set({ [`${side}StockId`]: row.id, [`${side}StockName`]: row.stockName })
      chosenStocks[side] = { id: row.id, type: (row.stockTypeId as number) ?? '' }
      if (rules.ouFollows()) {
        set({ [`${side}OuId`]: row.ouId, [nameOf[`${side}Ou`]]: row.ouId_OuName })
        if (side === 'out') await rules.onChange?.('outOu')
      }
      await rules.onChange?.(`${side}Stock`)
    },
  })

  return {
    choices: { outOu: ou('out'), outStock: stock('out'), inOu: ou('in'), inStock: stock('in') } as Record<
      SideField,
      Choice
    >,
    /** The types of the warehouses; empty for those that came with the bill. */
    stockTypes: () => ({ out: typeOf('out'), in: typeOf('in') }),

    /** Fills what a new bill begins with. */
    preset(sides: Record<Side, OwnSide>, { ouId, ouName }: Scope) {
      for (const side of ['out', 'in'] as const) {
        const { ou: isOwnOu, stock: ownStock } = sides[side]
        if (isOwnOu) set({ [`${side}OuId`]: ouId, [nameOf[`${side}Ou`]]: ouName })
        if (ownStock) set({ [`${side}StockId`]: ownStock.id, [`${side}StockName`]: ownStock.name })
      }
    },

    /** Takes address, receiver and transport from the receiving warehouse. */
    async getRceivingInfo() {
      const StockId = form.header.inStockId
      // Cleared whatever the answer: the goods must not go to the warehouse that was chosen before.
      set(receivingInfo())
      await withLoading(t('loading', '加载中'), async () => {
        try {
          const stockDetails = await call.get<{ basStockAddressBasic?: StockAddress[] }>(
            'basicPort',
            'StockManagement/GetStockDetailsById',
            {
              StockId,
              SkipCount: 0,
              MaxResultCount: 999,
            },
          )
          if (form.header.inStockId === StockId) set(receivingInfo(stockDetails?.basStockAddressBasic))
        } catch (error) {
          showError(error)
        }
      })
    },
  }
}
