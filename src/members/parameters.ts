import { call } from '@/api'
import { state } from '@/store'
import { hasMemberSystem } from './operation'

/** Where the member system is. Without it goods are sold to people whom nobody knows. */
export async function GetMemberParameters() {
  const config = await call.get<typeof state.POSforCRMParameter | null>(
    'retailPort',
    'SdPosConfig/GetMemberServerConfig',
    undefined,
    { quiet: true },
  )
  if (config) state.POSforCRMParameter = config
}

/** Whether the member system can be asked, or there is none. The till may have been opened without its address. */
export async function knowsMembers() {
  if (hasMemberSystem() && !state.POSforCRMParameter.reuestUrl) await GetMemberParameters()
  return !hasMemberSystem() || !!state.POSforCRMParameter.reuestUrl
}
