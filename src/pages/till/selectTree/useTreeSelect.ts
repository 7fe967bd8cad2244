import { computed, ref, watch } from 'vue'
import { call } from '@/api'
import { usePagedList, type TreeNode } from '@/components'
import { usePage, withLoading } from '@/platform'
import { selectSetting, selectResult, type TreeChoice, type TreeSelectRequest } from '@/select'
import { pageOfRows, requestFields, searchField } from './request'

const choice = ({ key, name, source }: TreeNode, row = source): TreeChoice => ({ key, name, source: row })

/** Loads what the opening page asks for, and stores the user's choice for it. */
export function useTreeSelect() {
  const { stack } = usePage()
  // The request is read, but not removed: after a reload the page asks the same again.
  const request = selectSetting.get() as TreeSelectRequest | undefined
  const searchText = ref('')

  const list = usePagedList<Record<string, unknown>, string>({
    query: () => (request && searchField(request) ? searchText.value : ''),
    async fetch({ skip, signal }) {
      if (!request) return { items: [], totalCount: 0 }
      const fields = requestFields(request, searchText.value, skip)
      const ask = request.type === 'post' ? call.post : call.get
      return pageOfRows(request, await ask(request.url as `http${string}`, '', fields, { signal }), skip)
    },
  })
  void list.refresh()

  function answer(chosen: TreeNode | TreeNode[]) {
    const data = Array.isArray(chosen) ? chosen.map((node) => choice(node, withoutBelow(node.source))) : choice(chosen)
    selectResult.set({ key: request!.key, data })
    return stack.back()
  }

  /** A row without its children: with them, several chosen rows would store a large tree many times over. */
  function withoutBelow(row: TreeNode['source']) {
    const { [request!.childrenKey ?? '']: _below, ...own } = row
    return own
  }

  return {
    request,
    list,
    searchText,
    /** The search text, where the tree itself has to search. */
    searchInRows: computed(() => (request && !searchField(request) ? searchText.value : '')),
    answer,
    /** Loads what is still missing; false when that fails. */
    async loadAll() {
      if (list.loading.value || list.hasMore.value) {
        await withLoading('加载中', async () => {
          while ((list.loading.value || list.hasMore.value) && !list.failed.value) {
            // A page may be on its way already.
            if (list.loading.value) await new Promise((done) => watch(list.loading, done, { once: true }))
            else await list.loadMore()
          }
        })
      }
      return !list.failed.value
    },
  }
}
