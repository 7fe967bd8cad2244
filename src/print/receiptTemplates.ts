import { call } from '@/api'
import { storage } from '@/platform'
import { printServiceType } from './printerTypes'

export interface ReceiptTemplate {
  id: number
  templateName: string
  /** The paper it is made for. */
  templateSize?: string
  isDefault?: boolean
}

declare module '@/platform/events' {
  interface AppEvents {
    /** The Bluetooth page's choice. */
    selectPrinter: [printer: { name: string; deviceId: string }]
    /** The template chooser's. */
    printTemplate: [template: ReceiptTemplate]
  }
}

/** The receipts that can be printed on this kind of printer. */
export const loadReceiptTemplates = async (printerType: number | string) =>
  (await call.post<ReceiptTemplate[] | null>('retailPort', 'SdPosConfig/GetTemplateList', {
    ouId: storage.get('platformType') === 2 ? storage.get('ouId') : 0,
    counterId: 0,
    printTypeId: 2,
    mobileTemplateType: Number(printerType),
    moduleId: Number(printerType) === printServiceType ? 429 : 3682,
  })) ?? []
