import type { Text } from '@/api'
import { chain } from '@/chain'

const pages = '/pages/financial/receiptConfirmation'

/** Customers confirm deliveries; the chain's own people see what their customers have confirmed. */
export const variants = {
  customer: {
    flag: 'receiptConfirmMobile',
    title: ['receiptConfirm', '收货确认'],
    list: `${pages}/detail`,
    lines: `${pages}/confirmDetails`,
    mayConfirm: true,
  },
  business: {
    flag: 'confirmGoodsBusiness',
    title: ['receiptConfirmBusiness', '收货确认(业务)'],
    list: `${pages}/salesDetail`,
    lines: `${pages}/salesConfirmDetails`,
    mayConfirm: false,
  },
} satisfies Record<string, { flag: string; title: Text; list: string; lines: string; mayConfirm: boolean }>
export type Variant = keyof typeof variants

/** Each variant has its own name in requests, by which the service checks the rights. */
export const receiptService = (variant: Variant) => {
  const { flag } = variants[variant]
  const service = chain('receipts')
  const withFlag = (fields: object) => ({ ...fields, [flag]: flag })
  return {
    get: async <T>(path: string, fields: object, signal?: AbortSignal) =>
      (await service.get<T>(path, withFlag(fields), { signal })).data,
    post: async <T>(path: string, fields: object, signal?: AbortSignal) =>
      // A month has thousands of deliveries.
      (await service.post<T>(path, withFlag(fields), { signal, long: true })).data,
  }
}
