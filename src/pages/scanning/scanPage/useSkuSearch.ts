import { ref } from 'vue'
import { call } from '@/api'
import { usePagedList, type PageOfRows } from '@/components'
import { useLayer } from '@/platform'
import type { Sku } from './lines'
import type { ScanRequest } from './request'

/** Goods found by a text: for labels that no scanner reads. */
export function useSkuSearch({ outOuId, inOuId, ignoreStatus }: ScanRequest) {
  const searchKey = ref('')
  const isOpen = ref(false)
  useLayer(isOpen)
  const andOuIdList = [...new Set([outOuId, inOuId])].filter(Boolean)

  const list = usePagedList<Sku, string>({
    pageSize: 25,
    query: () => searchKey.value,
    fetch: ({ skip, take, signal, query }) =>
      call.post<PageOfRows<Sku>>(
        'basicPort',
        'SkuManagement/GetProductDetail',
        {
          andOuIdList,
          SearchKey: query,
          Status: ignoreStatus ? -1 : 1,
          QueryCount: true,
          SkipCount: skip,
          MaxResultCount: take,
        },
        { signal },
      ),
  })

  return {
    list,
    isOpen,
    async search(text: string) {
      if (!andOuIdList.length) return
      const isNew = text !== searchKey.value
      searchKey.value = text
      isOpen.value = true
      // A changed text reloads the list by itself.
      if (!isNew || !list.items.value.length) await list.refresh()
    },
  }
}
