import type { RecordRow } from '@/records'
import { isAddress } from '../address'
import { hasAddress, needsPrinterIp } from '../printerTypes'

/** Where a printer, or the PC that prints, is found. */
export const addressRow = <R extends object>(
  field: keyof R & string,
  typeOf: (record: R) => unknown,
): RecordRow<R> => ({
  kind: 'text',
  label: ['printerAddress', '打印机IP'],
  field,
  isShown: (record) => hasAddress(typeOf(record)),
  isRequired: (record) => needsPrinterIp(typeOf(record)),
  missing: ['EnterPrinterIPAddress', '请输入打印机ip'],
  faultOf: ({ [field]: address }) =>
    address && !isAddress(String(address)) ? ['noSuchAddress', '地址不正确，请填写 192.168.1.20 这样的IP'] : undefined,
})
