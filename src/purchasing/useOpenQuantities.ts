import { watch } from 'vue'
import { call, showError } from '@/api'
import type { Bill } from '@/bills/bill'
import { FLOAT_CALC } from '@/common'
import type { PurchaseHeader, PurchaseKind, SourceLineKey } from './kind'
import { path } from './purchaseBill'
import type { PurchaseLine } from './purchaseLines'

interface OpenRow extends Partial<Record<SourceLineKey, number>> {
  skuId: number
  qty: number
}

/** The quantity that a bill's source still allows for each of its lines, on top of what they have. */
export function useOpenQuantities(bill: Bill<PurchaseHeader>, kind: PurchaseKind) {
  const { openQtyRules: openRules } = kind.lines
  const isCounted = () => !!openRules && !!bill.header.sourceBillNo

  async function getSourceDtl() {
    const lines: PurchaseLine[] = bill.lines
    const requestedLines = lines.filter((line) => line.openQty === undefined && line[openRules!.dtlId])
    if (!requestedLines.length) return
    const { version } = bill
    try {
      const rows = await call.post<OpenRow[] | null>(kind.service, path(kind, openRules!.method), {
        sBillNo: bill.header.sourceBillNo,
        id: bill.id,
        dtlInputDtos: requestedLines.map((line) => ({ [openRules!.dtlId]: line[openRules!.dtlId] })),
      })
      if (version !== bill.version) return
      for (const line of requestedLines) {
        line.openQty = Number(
          rows?.find((row) => row.skuId === line.skuId && row[openRules!.dtlId] === line[openRules!.dtlId])?.qty ?? 0,
        )
      }
    } catch (error) {
      showError(error)
    }
  }
  watch(
    () => [bill.version, bill.lines.length],
    () => isCounted() && ![1, 4].includes(Number(bill.status)) && void getSourceDtl(),
  )

  return {
    isCounted,
    /** Loads these quantities for lines that have just been loaded. */
    learn: async () => void (isCounted() && (await getSourceDtl())),
    /** The most that a line may have. Lines with batches aren't limited by the source. */
    mostOf: (line: PurchaseLine, maxQty: number) =>
      isCounted() && line.openQty !== undefined && !line.lotMgt
        ? Math.min(FLOAT_CALC.add(Number(line.openQty), line.originQty ?? 0), maxQty)
        : maxQty,
    /** How many more pieces the source allows, after what has been typed. */
    leftOf: (line: PurchaseLine) =>
      isCounted() && !line.lotMgt && line.openQty !== undefined
        ? FLOAT_CALC.subtract(Number(line.openQty), FLOAT_CALC.subtract(Number(line.qty ?? 0), line.originQty ?? 0))
        : undefined,
  }
}
