import { call, ReportedError, useTexts } from '@/api'

/** With a bad connection, users must soon hear whether to scan the piece again (ms). */
export const scanPatience = 15_000

/** Gives several questions about one piece no more time than a single one: other codes wait behind it, and so does the user. */
export async function inTime<T>(answer: Promise<T>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_resolve, reject) => {
    timer = setTimeout(() => {
      const t = useTexts('ShopTools')
      reject(new ReportedError(t('noAnswerInTime', '网络没有回应，请再试一次'), 'unknown', 0, false))
    }, scanPatience)
  })
  return Promise.race([answer, late]).finally(() => clearTimeout(timer))
}

/** The goods that the back end finds for a code. */
export interface ScannedSku {
  skuId: number
  skuCode: string
  barcode: string
  productName?: string
  /** The code belongs to a batch, or to a single piece. */
  batchNo?: string
  productUniqueCode?: string
  /** Each piece has a code of its own, and only counts by that. */
  uniqueMgt?: boolean
}

interface Question {
  skuCode: string
  outOuId: number
  inOuId?: number | ''
  /** The state of a single piece: 2 is in stock. */
  inventoryStatus: number[]
  stockId?: number
}

/** Asks the back end what a code belongs to. */
export const scanCode = (question: Question, options: { quiet?: boolean; timeout?: number } = {}) =>
  call.post<ScannedSku | null>('basicPort', 'SkuManagement/ScanCode', question, {
    timeout: scanPatience,
    ...options,
  })
