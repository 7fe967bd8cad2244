import { shallowReactive, type ShallowRef } from 'vue'
import { patch } from '@/common'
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
  const remaining = shallowReactive({ lines: 0, qty: 0 })
  const joinedIds = new Set<number>()
  const requestBySku = new Map<number, Promise<void>>()
  let lastId = 0

  function join(rows: StoredLine[]) {
    const newRows = rows.filter((row) => !joinedIds.has(row.DID))
    for (const row of newRows) joinedIds.add(row.DID)
    const newLines = newRows.map((row) => lineOf(row, qtyKey))
    remaining.lines -= newLines.length
    remaining.qty -= totalOf(newLines)
    lines.value = [...lines.value, ...newLines]
  }

  function joinPage(rows: StoredLine[]) {
    if (rows.length) lastId = rows[rows.length - 1].DID
    // A SKU that was requested is complete, and may have changed meanwhile.
    join(rows.filter((row) => !requestBySku.has(Number(row.skuId))))
  }

  let reading: Promise<void> | undefined
  return {
    remaining,

    async begin() {
      const where = { billCode, locationCode }
      const [{ data, total }, qty] = await Promise.all([
        selectInformation('stocktakingDetail', where, { MaxResultCount: pageSize }),
        queryTotal('stocktakingDetail', 'firstQty', where),
      ])
      patch(remaining, { lines: total, qty })
      joinPage(data)
    },

    /** The next lines of the list. */
    async more() {
      if (remaining.lines <= 0) return
      await (reading ??= linesAfter(billCode, locationCode, lastId, pageSize)
        .then(joinPage)
        .finally(() => (reading = undefined)))
    },

    /** All lines of a SKU are on the list from here on. */
    async know(skuId: number) {
      if (!requestBySku.has(skuId)) requestBySku.set(skuId, linesOfSkus(billCode, locationCode, [skuId]).then(join))
      try {
        await requestBySku.get(skuId)
      } catch (error) {
        requestBySku.delete(skuId)
        throw error
      }
    },
  }
}
