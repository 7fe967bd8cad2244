import { computed, onScopeDispose, reactive, watch } from 'vue'
import { patch } from '@/common'
import { tellFailure, type PageOfRows } from '@/components'
import { useRows } from '../question/useAnswer'
import type { Question } from '../question/useQuestion'

/** How a report of shops is loaded: each shop is a block with pages of rows of its own. */
export interface BlocksOf<Q extends object, Head, Row> {
  /** The service's id for a shop. Without one it is identified by its position. */
  idOf?: (head: Head) => string | number
  heads: (question: Q, page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<Head>>
  /** The value by which the blocks are sorted. The biggest come first, whichever page they were on. */
  sizeOf?: (head: Head) => number
  /** Rows that come together with the shops. Without this they are requested when a block is opened. */
  rowsOf?: (head: Head) => Row[]
  /** `rowsOf` returns all rows of a block, so there are no further ones to load. */
  isWhole?: boolean
  /** Loads ten rows from a position on, when a block is opened. */
  rows: (question: Q, head: Head, page: { skip: number; take: number; signal: AbortSignal }) => Promise<Row[]>
  /** Whether a row is the total. */
  isSum: (row: Row) => boolean
  /** Identifies a row, so that the latest version replaces older ones. Without it all rows are shown, since goods may share a name. */
  keyOf?: (row: Row) => unknown
}

/** The state of a block. */
export interface BlockState<Row> {
  isOpen: boolean
  rows: Row[]
  sum?: Row
  hasMore: boolean
  loading: boolean
  failed?: unknown
}
interface PagedBlock<Row> extends BlockState<Row> {
  /** Where the next page begins: at a tenth row, whether or not the total was one of the rows. */
  next: number
}
const pageSize = 10

/** The blocks of a question. Each new question resets their order and which ones are open; late rows are dropped. */
export function useBlocks<Q extends object, Head extends object, Row>(
  question: Pick<Question<Q>, 'now'>,
  kind: BlocksOf<Q, Head, Row>,
) {
  const { sizeOf, isSum } = kind
  const list = useRows(question, kind.heads, pageSize, kind.idOf)
  const blocks = reactive(new Map<Head, PagedBlock<Row>>()) as Map<Head, PagedBlock<Row>>
  let requests = new AbortController()
  /** Whether the user has opened, closed or scrolled blocks. */
  let isTouched = false
  onScopeDispose(() => requests.abort())

  function put(block: PagedBlock<Row>, rows: Row[], isFirst: boolean) {
    const rowsWithoutSum = rows.filter((row) => !isSum(row))
    const all = [...(isFirst ? [] : block.rows), ...rowsWithoutSum]
    block.rows = kind.keyOf ? [...new Map(all.map((row) => [kind.keyOf!(row), row])).values()] : all
    block.sum = rows.findLast(isSum) ?? (isFirst ? undefined : block.sum)
    // The total may be one of the ten rows of a page, so it counts, too.
    block.hasMore = !kind.isWhole && rows.length >= pageSize
    block.next = (isFirst ? 0 : block.next) + Math.ceil(rowsWithoutSum.length / pageSize) * pageSize
  }
  const makeBlock = (head: Head): PagedBlock<Row> => {
    const block: PagedBlock<Row> = {
      isOpen: false,
      rows: [],
      hasMore: false,
      next: 0,
      loading: false,
      failed: undefined,
    }
    if (kind.rowsOf) put(block, kind.rowsOf(head), true)
    return block
  }

  async function load(head: Head, skip: number) {
    const block = blocks.get(head)!
    const { signal } = requests
    if (block.loading) return
    patch(block, { loading: true, failed: undefined })
    try {
      const rows = await kind.rows(question.now.value, head, { skip, take: pageSize, signal })
      if (!signal.aborted) put(block, rows, !skip)
    } catch (error) {
      if (signal.aborted) return
      block.failed = error
      tellFailure(error)
    } finally {
      block.loading = false
    }
  }

  const heads = computed(() =>
    sizeOf ? [...list.items.value].sort((one, other) => sizeOf(other) - sizeOf(one)) : list.items.value,
  )
  watch(
    list.items,
    (headsNow, headsBefore) => {
      const isNextPage =
        headsBefore.length > 0 && headsNow.length > headsBefore.length && headsNow[0] === headsBefore[0]
      if (!isNextPage) {
        requests.abort()
        requests = new AbortController()
        blocks.clear()
        isTouched = false
      }
      for (const head of headsNow) {
        const knownBlock = blocks.get(head)
        if (knownBlock) knownBlock.isOpen = false
        else blocks.set(head, makeBlock(head))
      }
      // When a large screen loads the next page by itself, the first block stays open.
      if (isTouched || !headsNow.length) return
      const [first] = heads.value
      const block = blocks.get(first)!
      block.isOpen = true
      if (!kind.rowsOf && !block.rows.length) void load(first, 0)
    },
    { flush: 'sync' },
  )

  let scroller: HTMLElement | undefined
  /**
   * Whether the user is reading an open block. The next page of shops closes all blocks, so meanwhile it is only loaded at
   * the end of the list.
   */
  const isReading = () =>
    isTouched &&
    !!scroller &&
    scroller.scrollHeight > scroller.clientHeight + 8 &&
    heads.value.some((head) => blocks.get(head)!.isOpen)

  return {
    list: { ...list, items: heads, loadMore: () => (isReading() ? Promise.resolve() : list.loadMore()) },
    of: (head: Head) => blocks.get(head)!,
    /** To be called when the list is scrolled: from then on the next page closes all blocks. */
    scrolled({ target }: Event) {
      scroller = target as HTMLElement
      const { scrollTop, scrollHeight, clientHeight } = scroller
      isTouched ||= scrollTop > 0
      if (isTouched && scrollHeight - scrollTop - clientHeight < 8) void list.loadMore()
    },
    toggle(head: Head, isOpen: boolean) {
      isTouched = true
      blocks.get(head)!.isOpen = isOpen
      if (isOpen) void load(head, 0)
    },
    more: (head: Head) => load(head, blocks.get(head)!.next),
  }
}
