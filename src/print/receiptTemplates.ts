import { call } from '@/api'
import { kept } from '@/store'
import { printerTypes } from './printerTypes'
import type { ReceiptTemplate } from './keys'
export type { ReceiptTemplate } from './keys'

/** The receipts that can be printed on this kind of printer. */
export const loadReceiptTemplates = async (printerType: number | string) =>
  (await call.post<ReceiptTemplate[] | null>('retailPort', 'SdPosConfig/GetTemplateList', {
    ouId: kept.platformType.get() === 2 ? kept.ouId.get() : 0,
    counterId: 0,
    printTypeId: 2,
    mobileTemplateType: Number(printerType),
    moduleId: Number(printerType) === printerTypes.service ? 429 : 3682,
  })) ?? []
