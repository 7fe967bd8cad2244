import type { PrintConfig } from '@/store'

/** A setting that the back end doesn't have yet. */
export const emptyConfig = (): PrintConfig => ({
  printerType: '',
  printerTypeName: '',
  posIp: '',
  printerCode: '',
  printerName: '',
  ticketTemplateId: '',
  ticketTemplateName: '',
  ticketPrintingNumber: '',
  printTicketEnabled: false,
})

/** The record as the back end takes it. */
export function saveBody(config: PrintConfig, groupId: number | undefined, ofTill: boolean) {
  const isStored = Number(config.id) > 0
  return {
    groupId: config.groupId || groupId,
    ouId: config.ouId || 0,
    ouName: '',
    shopId: config.shopId || 0,
    shopName: '',
    employeeId: (ofTill ? config.employeeId : config.employeeTypeID) || 0,
    employeeTypeName: config.employeeTypeName,
    counterId: config.counterId || 0,
    cashierSelectionName: config.counterName,
    terminalNo: config.terminalNo,
    printerType: config.printerType,
    ticketTemplateId: config.ticketTemplateId || 0,
    printTicketEnabled: config.printTicketEnabled || false,
    ticketPrintingNumber: config.ticketPrintingNumber || 0,
    ticketTemplateName: config.ticketTemplateName || '',
    printerCode: config.printerCode || '',
    printerName: config.printerName || '',
    posIp: config.posIp || '',
    type: isStored ? 1 : 0,
    isDeleted: false,
    id: isStored ? config.id : 0,
    customerDisplayType: 0,
    customerDisplayPort: '',
    printTypeId: 2,
  }
}
