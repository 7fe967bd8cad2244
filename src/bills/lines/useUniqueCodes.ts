import { reactive } from 'vue'
import { call, showError, type ServicePrefix } from '@/api'
import { patch } from '@/common'
import { pageFrom } from '@/components'
import { toast } from '@/platform'
import { useBillTexts } from '../texts/billTexts'

export interface UniqueQuery {
  url: string
  /** The service that is asked, if not the one for inventory. */
  service?: ServicePrefix
  /** Further parameters, besides the SKU and the position in the list. */
  params: () => object
  /** The request field that takes the SKU code. */
  searchKey: string
  /** Shows no "没有更多了" at the end of a list with fewer than ten codes. */
  silentBelowTen?: boolean
}

export interface UniqueCode {
  id?: number
  productUniqueCode: string
}

const pageSize = 10

/** The unique codes that a bill has of one SKU, ten at a time. */
export function useUniqueCodes({
  url,
  service = 'inventoryPort',
  params,
  searchKey,
  silentBelowTen = true,
}: UniqueQuery) {
  const t = useBillTexts()
  const list = reactive({ codes: [] as UniqueCode[], totalCount: 0, loading: false })
  /** Codes that were taken off while the back end still has them: the bill isn't saved yet. */
  const removedCodes = new Map<string, Set<string>>()
  let sku = ''
  let skipCount = 0

  async function loadPage(skip: number) {
    const requestedSku = sku
    list.loading = true
    try {
      const { items, totalCount } = pageFrom<UniqueCode>(
        await call.post(service, url, {
          ...params(),
          [searchKey]: sku,
          skipCount: skip,
          maxResultCount: pageSize,
        }),
        { skip, take: pageSize },
      )
      if (requestedSku !== sku) return
      skipCount = skip
      const remainingCodes = items.filter((code) => !removedCodes.get(sku)?.has(code.productUniqueCode))
      patch(list, { codes: skip ? [...list.codes, ...remainingCodes] : remainingCodes, totalCount })
    } catch (error) {
      showError(error)
    } finally {
      if (requestedSku === sku) list.loading = false
    }
  }

  let more: Promise<unknown> | undefined
  /** A list that is scrolled asks again and again while the next codes are on their way. */
  const loadMore = () => (more ??= askMore().finally(() => (more = undefined)))

  async function askMore() {
    if (skipCount + pageSize < list.totalCount) return loadPage(skipCount + pageSize)
    if (!silentBelowTen || list.totalCount - (removedCodes.get(sku)?.size ?? 0) >= pageSize)
      toast(t('NoMore', '没有更多了!'))
  }

  return Object.assign(list, {
    loadMore,
    load(skuCode: string) {
      sku = skuCode
      patch(list, { codes: [], totalCount: 0 })
      return loadPage(0)
    },
    forget: () => removedCodes.clear(),
    /** Takes a code off the list; the next ones come when few are left. */
    async remove(productUniqueCode: string) {
      removedCodes.set(sku, (removedCodes.get(sku) ?? new Set()).add(productUniqueCode))
      list.codes = list.codes.filter((code) => code.productUniqueCode !== productUniqueCode)
      if (list.codes.length < pageSize) await loadMore()
    },
  })
}
