import { call } from '@/api'
import { state } from '@/store'
import { salesman } from '../sale/sale'

/** Tells the back end who stood at the till for an order. Nobody waits for it. */
export function AddLogInfo(billCode: string) {
  const { EmployeeGetAllListForSelect, GetCurrentUserEmployeeId, posLogin } = state
  const log = JSON.stringify({
    billCode,
    EmployeeGetAllListForSelect,
    GetCurrentUserEmployeeId,
    salesman: salesman(),
    posLogin,
  })
  void call
    .post('retailPort', `SdPosOrder/AddLogInfo?log=${encodeURIComponent(log)}`, undefined, { quiet: true })
    .catch(() => {})
}
