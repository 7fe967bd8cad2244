import { call, ServerError, session } from '@/api'
import { kept, state } from '@/store'
import { GetMemberParameters } from './parameters'

/** A member with the guide and the shop that look after the member. */
export interface GuidedMember {
  cardcode: string
  memberName: string
  mobile: string
  svrEmployeeCode?: string
  svrEmployeeName?: string
  svrShopName?: string
}

/** These two requests identify the user instead of a till, because they are also sent when no till is open. */
async function ask<T>(operation: string, fields: object) {
  const { groupId } = session.user.value ?? {}
  const reply = await call.post<{ code?: number; msg?: string; message?: string; data?: T } | ''>(
    `${state.POSforCRMParameter.reuestUrl}/${operation}` as `http${string}`,
    `?GroupId=${groupId}`,
    { ouId: Number(kept.ouId.get()), groupId, ...fields },
    { unwrap: 'body', quiet: true },
  )
  // Only a record is an answer.
  if (!reply || typeof reply !== 'object') throw new ServerError('会员系统没有应答', reply, 'unknown')
  return reply
}

/** The member who has the mobile of the user's employee, as the member system has it now. Nothing when the employee has no mobile; null when there is no such member. */
export async function memberOfUser(): Promise<GuidedMember | null | undefined> {
  const { employeeId } = session.user.value ?? {}
  if (!employeeId) return undefined
  const employee = await call.get<{ mobile?: string } | null>(
    'basicPort',
    'EmployeeManagement/Get',
    { id: employeeId },
    { quiet: true },
  )
  if (!employee?.mobile) return undefined
  await GetMemberParameters()
  const { code, data } = await ask<GuidedMember>('QueryMemberSvr', { mobile: employee.mobile })
  return Number(code) === 1 || !data ? null : data
}

/** Assigns a member to the user and the user's shop. */
export async function bindMember({ mobile }: GuidedMember, svrShopCode: string) {
  const reply = await ask('ChangeMemberSvr', {
    mobile,
    svrEmployeeCode: session.user.value?.employeeCode,
    svrShopCode,
  })
  if (Number(reply.code) !== 0) throw new ServerError(reply.msg || reply.message || '绑定失败', reply)
}
