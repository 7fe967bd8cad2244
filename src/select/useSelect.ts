import { computed, ref, shallowReactive, shallowRef, watch } from 'vue'
import { call, useTexts, type Text } from '@/api'
import { loadOnce } from '@/common'
import { BlockedError, usePagedList } from '@/components'
import { toast, usePage, withLoading } from '@/platform'
import { completed, givenRows, isSelected } from './fullRequest'
import { contactFilter, masterDataFilter } from './contactFilter'
import { selectSetting, selectResult, type SelectRequest, type SelectRow } from './kept'
import { pageOf, recordType } from './recordTypes'
import { whoChooses } from './rowsOf'
import { titleOf } from './titleOf'

/** Lists that the back end can't search, by the opener's key: the field to search in. */
export const unsearchable: Record<string, string | undefined> = {
  unitId: 'unitName',
  unit: 'unitName',
  season: 'propertyValueName',
  year: 'propertyValueName',
}

/** The differences between select pages. */
export interface SelectSettings {
  pageSize?: number
  /** In the master data, customers' and store users may see other records than in a bill. */
  isMasterData?: boolean
  /** The fields of the request that the answer repeats. */
  echo?: (keyof SelectRequest)[]
  /** The text of the confirm button, where the opener has none. */
  buttonText?: Text
}

/** Lists the requested records, and stores the choice for the opener. */
export function useSelect({
  pageSize = 40,
  isMasterData = false,
  echo = [],
  buttonText = ['ConfirmButton', '确定'],
}: SelectSettings = {}) {
  const t = useTexts('ShopTools')
  const { stack, onHold } = usePage()
  // Read but not removed: after a reload the page needs the request again.
  const request = completed((selectSetting.get() ?? { key: '' }) as SelectRequest)
  const searchText = ref('')
  const idOf = (row: SelectRow) => String(row[request.selectKey])
  /** The ticked rows, by id. They stay ticked when a search hides them. */
  const tickedRows = shallowReactive(new Map((request.ticked ?? []).map((row) => [idOf(row), row])))
  onHold(() => tickedRows.size > 0)
  const markedId = shallowRef<string>()
  const fixedRows = givenRows(request)
  const narrow = isMasterData ? masterDataFilter : contactFilter
  const loadFilter = loadOnce(() => narrow(request, whoChooses()))

  const list = usePagedList<SelectRow, string>({
    pageSize,
    query: () => searchText.value,
    async fetch({ skip, take, signal }) {
      if (fixedRows) {
        const found = fixedRows.filter((row) =>
          [request.leftProp, request.rightProp].some((name) =>
            String(row[name ?? ''] ?? '')
              .toLowerCase()
              .includes(searchText.value.toLowerCase()),
          ),
        )
        return { items: found, totalCount: found.length }
      }
      if (!request.url) throw new BlockedError(['openToChoose', '请从需要选择的页面打开'], 'back', 'list')
      const search = request.queryKey && searchText.value ? { [request.queryKey]: searchText.value } : {}
      const fields = { ...request.params, ...(await loadFilter()), ...search, MaxResultCount: take, SkipCount: skip }
      const ask = request.type === 'get' ? call.get : call.post
      const answer = await ask(request.url as `http${string}`, '', fields, { signal })
      const page = pageOf(
        answer as SelectRow[],
        { skip, take },
        { children: recordType(request.control)?.children, search: searchText.value },
      )
      const ownName = request.queryKey ? undefined : unsearchable[request.key]
      if (ownName && searchText.value) {
        const found = page.items.filter((row) => row[ownName] === searchText.value)
        return { items: found, totalCount: found.length }
      }
      return page
    },
  })
  // Marks the present choice once its row is loaded, unless the user has marked another.
  watch(list.items, (rows) => {
    const chosen = !searchText.value && rows.find((row) => isSelected(request, row))
    if (chosen) markedId.value ??= idOf(chosen)
  })
  void list.refresh()

  /** Ticked rows that aren't in the present list. */
  const tickedElsewhere = computed(() => {
    const shown = new Set(list.items.value.map(idOf))
    return [...tickedRows.values()].filter((row) => !shown.has(idOf(row)))
  })

  function tick(row: SelectRow, on: boolean) {
    if (on) tickedRows.set(idOf(row), row)
    else tickedRows.delete(idOf(row))
  }

  function answerOpener(data: SelectRow | SelectRow[], byButton: boolean) {
    selectResult.set({
      key: request.key,
      ...Object.fromEntries(echo.map((field) => [field, request[field]])),
      data,
      ...(byButton && { multiple: request.multiple }),
    })
    return stack.back()
  }

  return {
    t,
    request,
    list,
    tickedRows,
    tickedElsewhere,
    markedId,
    idOf,
    searchText,
    buttonText: computed(() => request.buttonText || t(...buttonText)),
    title: computed(() => titleOf(request, t)),

    /** A tap on a row: chooses it, ticks it, or only marks it for the button. */
    tap(row: SelectRow) {
      if (request.multiple) tick(row, !tickedRows.has(idOf(row)))
      else if (request.immediateChoose) void answerOpener(row, false)
      else markedId.value = idOf(row)
    },
    allTicked: computed(() => !!list.items.value.length && list.items.value.every((row) => tickedRows.has(idOf(row)))),
    /** Off also unticks rows that aren't loaded; during a search only those that were found. */
    tickAll: (on: boolean) =>
      on || searchText.value ? list.items.value.forEach((row) => tick(row, on)) : tickedRows.clear(),
    async loadAll() {
      if (!list.hasMore.value) return toast(t('noDataHint', '没有更多的数据了！'))
      await withLoading(t('LoadingText', '加载中...'), list.loadAll)
    },
    /** Clears the choice. With `multiple`, others can be ticked next. */
    chooseNone: () => void (request.multiple ? tickedRows.clear() : answerOpener([], true)),
    confirm() {
      const rows = list.items.value
      if (request.multiple) {
        const chosen = [...rows.filter((row) => tickedRows.has(idOf(row))), ...tickedElsewhere.value]
        return chosen.length || request.mayEmpty ? answerOpener(chosen, true) : toast(t('CheckIt', '请先勾选！'))
      }
      const chosen = rows.find((row) => idOf(row) === markedId.value)
      return chosen ? answerOpener(chosen, true) : toast(t('CheckIt', '请先勾选！'))
    },
  }
}
