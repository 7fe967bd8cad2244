import { call, ReportedError, useTexts } from '@/api'

/** How long (ms) a scan may wait for the back end, since users must soon hear whether to scan the piece again. */
export const scanPatience = 15_000

/** Several requests about one piece share the time limit of one, since the user and other codes are waiting. */
export async function withTimeLimit<T>(answer: Promise<T>) {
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
  /** The manufacturer's barcode, which is on the box. */
  barcode1?: string
  productName?: string
  /** The code belongs to a batch, or to a single piece. */
  batchNo?: string
  productUniqueCode?: string
  /** Whether each piece has a code of its own. In the mode "whole" of `CodeRules` only that code counts it. */
  uniqueMgt?: boolean
  /** Whether the goods expire, `validDays` days after they were made. */
  validityMgt?: boolean
  validDays?: number
}

/** Goods as services return them for a code. Some services spell the barcode `barCode`. */
type Coded = Partial<Pick<ScannedSku, 'skuCode' | 'barcode' | 'barcode1' | 'productUniqueCode'>> & { barCode?: string }

/**
 * Whether all pieces of a SKU share this code; otherwise it belongs to a batch or a single piece. If a SKU has only one
 * piece, that piece's code may be returned in place of the maker's barcode: then it is also the `productUniqueCode`.
 */
export function isShared(code: string, { skuCode, barcode, barCode, barcode1, productUniqueCode }: Coded) {
  const isIt = (other?: string | null) => other?.toLowerCase() === code.toLowerCase()
  return [skuCode, barcode, barCode].some(isIt) || (isIt(barcode1) && !isIt(productUniqueCode))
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

/** For a page that counts pieces: a label that all pieces of its goods share is asked about once a visit. */
export function useScanCode(): typeof scanCode {
  const skusByQuestion = new Map<string, ScannedSku>()
  return async (question, options) => {
    const key = JSON.stringify(question)
    const sku = skusByQuestion.get(key) ?? (await scanCode(question, options))
    if (sku && isShared(question.skuCode, sku)) skusByQuestion.set(key, sku)
    return sku
  }
}
