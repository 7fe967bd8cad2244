import { call } from '@/api'
import { state } from '@/store'

/** Only a plain 0 says that the chain has a member system. */
export const hasMemberSystem = () => Number(state.organizationParameter?.SD0012) === 0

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

/** Empty where the chain has none. The till may have been opened without it. */
export async function memberAddress() {
  if (!state.POSforCRMParameter.reuestUrl) await GetMemberParameters()
  return state.POSforCRMParameter.reuestUrl
}

/** Whether the member system can be asked, or there is none. */
export const knowsMembers = async () => !hasMemberSystem() || !!(await memberAddress())
