import { shallowReactive, type ShallowRef } from 'vue'
import { queryTotal, selectInformation, type Row } from '@/localdb'
import { linesAfter, linesOfSkus } from '@/stocktaking'
import { lineOf, totalOf, type Line } from './lines'
import type { ScanRequest } from './request'

type StoredLine = Row<'stocktakingDetail'>

const pageSize = 100

/**
 * Reads the lines that a count has stored before this visit, perhaps tens of thousands. They are added to the list as
 * the user scrolls. All lines of a SKU are added before anything is done with this SKU.
 */
export function useStoredLines({ billCode, locationCode, qtyKey }: ScanRequest, lines: ShallowRef<Line[]>) {
  /** The number of lines and pieces not in the list yet. */
  const rest = shallowReactive({ lines: 0, qty: 0 })
  const joined = new Set<number>()
  const skus = new Map<number, Promise<void>>()
  let last = 0

  function join(rows: StoredLine[]) {
    const found = rows.filter((row) => !joined.has(row.DID))
    for (const row of found) joined.add(row.DID)
    const more = found.map((row) => lineOf(row, qtyKey))
    rest.lines -= more.length
    rest.qty -= totalOf(more)
    lines.value = [...lines.value, ...more]
  }

  function joinPage(rows: StoredLine[]) {
    if (rows.length) last = rows[rows.length - 1].DID
    // A SKU that was requested is complete, and may have changed meanwhile.
    join(rows.filter((row) => !skus.has(Number(row.skuId))))
  }

  let reading: Promise<void> | undefined
  return {
    rest,

    async begin() {
      const where = { billCode, locationCode }
      const [{ data, total }, qty] = await Promise.all([
        selectInformation('stocktakingDetail', where, { MaxResultCount: pageSize }),
        queryTotal('stocktakingDetail', 'firstQty', where),
      ])
      Object.assign(rest, { lines: total, qty })
      joinPage(data)
    },

    /** The next lines of the list. */
    async more() {
      if (rest.lines <= 0) return
      await (reading ??= linesAfter(billCode, locationCode, last, pageSize)
        .then(joinPage)
        .finally(() => (reading = undefined)))
    },

    /** All lines of a SKU are on the list from here on. */
    async know(skuId: number) {
      if (!skus.has(skuId)) skus.set(skuId, linesOfSkus(billCode, locationCode, [skuId]).then(join))
      try {
        await skus.get(skuId)
      } catch (error) {
        skus.delete(skuId)
        throw error
      }
    },
  }
}
