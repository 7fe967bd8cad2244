import { computed, onScopeDispose, reactive, watch } from 'vue'
import { tellFailure, type PageOfRows } from '@/components'
import { useRows } from './useAnswer'
import type { Question } from './useQuestion'

/** What a report of shops is made of: each is a block with pages of rows of its own. */
export interface BlocksOf<Q extends object, Head, Row> {
  /** The service's own number for a head. Without one it is known by its place. */
  idOf?: (head: Head) => string | number
  heads: (question: Q, page: { skip: number; take: number; signal: AbortSignal }) => Promise<PageOfRows<Head>>
  /** The biggest come first, whichever page brought them. */
  sizeOf?: (head: Head) => number
  /** Those that come with the heads. Without them they are asked for as soon as a block is open. */
  rowsOf?: (head: Head) => Row[]
  /** There are no others. */
  isWhole?: boolean
  /** Ten of them, from a place on; the first time a block is opened, or opened again. */
  rows: (question: Q, head: Head, page: { skip: number; take: number; signal: AbortSignal }) => Promise<Row[]>
  /** Tells the sum among the rows. */
  isSum: (row: Row) => boolean
  /** One that comes twice stands once, as it came last. Without it all stand: goods of one name are others. */
  keyOf?: (row: Row) => unknown
}

/** A block as it stands. */
export interface BlockState<Row> {
  isOpen: boolean
  rows: Row[]
  sum?: Row
  hasMore: boolean
  loading: boolean
  failed?: unknown
}
const take = 10

/** The blocks of a question. Their order and what is open begin anew with each; late rows stand under no other. */
export function useBlocks<Q extends object, Head extends object, Row>(
  question: Pick<Question<Q>, 'now'>,
  kind: BlocksOf<Q, Head, Row>,
) {
  const { sizeOf, isSum } = kind
  const list = useRows(question, kind.heads, take, kind.idOf)
  const blocks = reactive(new Map<Head, BlockState<Row>>()) as Map<Head, BlockState<Row>>
  let requests = new AbortController()
  /** The user has been at work among them. */
  let isTouched = false
  onScopeDispose(() => requests.abort())

  function put(block: BlockState<Row>, rows: Row[], isFirst: boolean) {
    const own = rows.filter((row) => !isSum(row))
    const all = [...(isFirst ? [] : block.rows), ...own]
    block.rows = kind.keyOf ? [...new Map(all.map((row) => [kind.keyOf!(row), row])).values()] : all
    block.sum = rows.findLast(isSum) ?? (isFirst ? undefined : block.sum)
    block.hasMore = !kind.isWhole && own.length >= take
  }
  const made = (head: Head): BlockState<Row> => {
    const block: BlockState<Row> = { isOpen: false, rows: [], hasMore: false, loading: false, failed: undefined }
    if (kind.rowsOf) put(block, kind.rowsOf(head), true)
    return block
  }

  async function load(head: Head, skip: number) {
    const block = blocks.get(head)!
    const { signal } = requests
    if (block.loading) return
    Object.assign(block, { loading: true, failed: undefined })
    try {
      const rows = await kind.rows(question.now.value, head, { skip, take, signal })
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
    (now, before) => {
      const isNext = before.length > 0 && now.length > before.length && now[0] === before[0]
      if (!isNext) {
        requests.abort()
        requests = new AbortController()
        blocks.clear()
        isTouched = false
      }
      for (const head of now) {
        const known = blocks.get(head)
        if (known) known.isOpen = false
        else blocks.set(head, made(head))
      }
      // A screen that has room for more gets it by itself: its first block stays open all the same.
      if (isTouched || !now.length) return
      const [first] = heads.value
      const block = blocks.get(first)!
      block.isOpen = true
      if (!kind.rowsOf && !block.rows.length) void load(first, 0)
    },
    { flush: 'sync' },
  )

  let scroller: HTMLElement | undefined
  /** The next page closes all blocks. Whoever reads one gets it at the end of the list, and not on his way there. */
  const isReading = () =>
    isTouched &&
    !!scroller &&
    scroller.scrollHeight > scroller.clientHeight + 8 &&
    heads.value.some((head) => blocks.get(head)!.isOpen)

  return {
    list: { ...list, items: heads, loadMore: () => (isReading() ? Promise.resolve() : list.loadMore()) },
    of: (head: Head) => blocks.get(head)!,
    /** Tells that the list was scrolled: the next page then closes all blocks. */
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
    more: (head: Head) => load(head, blocks.get(head)!.rows.length),
  }
}
