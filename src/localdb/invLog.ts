import { call } from '@/api'
import { dateText, deviceTime } from '@/common'
import { device } from '@/platform'
import { kept, state } from '@/store'
import { currentVersionCode } from './kept'

/** An entry of the back end's inventory log. Missing fields are empty there. */
export interface InvLogEntry {
  groupId: number
  /** The operation that failed. */
  apiKey1: string
  /** Usually the order's bill code. */
  apiKey2: string
  content: string
  remark: string
  time: string
  contentTwo: string
}

interface DbFailure {
  apiKey1: string
  apiKey2?: string
  content?: string
  err: unknown
  /** Details that help to find the cause: SKU, batch, zone, quantity. */
  context?: object
}

/** The device's local time, as the log writes it. */
export const logTime = () => dateText(deviceTime(), 'Y-m-d H:i:s')

/** The error's message; for a refused request with the answer. */
export function errMsg(error: unknown): string {
  if (!error) return ''
  if (typeof error === 'string') return error
  const { message, errMsg, errorMsg } = error as Record<string, unknown>
  const found = message || errMsg || errorMsg
  if (found) return String(found)
  try {
    return JSON.stringify(error)
  } catch {
    return String(error)
  }
}

/** The device: a native shell knows its model, a browser only its user agent. */
export function describeDevice(): string {
  const { brand, model, system, platform } = state.systemInfo as Record<string, string | undefined>
  const browser = /\(([^)]*)\)/.exec(navigator.userAgent)?.[1]
  return [brand, model, system ?? browser, platform ?? device.platform]
    .map((part) => part ?? '')
    .join(' ')
    .trim()
}

export const describeVersion = () => ({
  appVersion: device.appVersion ?? '',
  versionCode: currentVersionCode.get() ?? '',
})

export function buildDiagnostic(extra: object = {}) {
  const user = kept.USER_INFO.get()
  return {
    device: describeDevice(),
    ...describeVersion(),
    ...(user && { user: { userId: user.userId, userName: user.userName, ouId: user.ouId, groupId: user.groupId } }),
    ...extra,
  }
}

/** Sends entries as they are; throws when they can't be sent. */
export async function postInvLog(entries: Partial<InvLogEntry>[]) {
  const defaults = {
    groupId: kept.USER_INFO.get()?.groupId ?? 0,
    time: logTime(),
    apiKey1: '',
    apiKey2: '',
    content: '',
    remark: '',
    contentTwo: '',
  }
  await call.post(
    'inventoryPort',
    'InvAddLogManagement/AddInvLogList',
    entries.map((entry) => ({ ...defaults, ...entry })),
    { quiet: true },
  )
}

/** Sends entries to the log. It never throws, because a failed report must not disturb the user's work. */
export async function reportInvLog(entries: Partial<InvLogEntry> | Partial<InvLogEntry>[]) {
  try {
    await postInvLog([entries].flat().map((entry) => ({ ...entry, remark: String(entry.remark ?? '').slice(0, 200) })))
  } catch (error) {
    console.error('reportInvLog 上报失败:', error)
  }
}

/** Reports a failed read or write of the local database. It never throws. */
export async function reportDbError({ apiKey1, apiKey2 = '', content = '', err, context = {} }: DbFailure) {
  const message = errMsg(err)
  console.error(`[dbError] ${apiKey1}:`, err)
  await reportInvLog({
    apiKey1,
    apiKey2,
    content: content || `盘点本地数据库操作失败: ${apiKey1}`,
    remark: message,
    contentTwo: JSON.stringify(buildDiagnostic({ apiKey1, message, context })),
  })
}
