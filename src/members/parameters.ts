import { call } from '@/api'
import { state } from '@/store'

/** Only a plain 0 says that the chain has a member system. */
export const hasMemberSystem = () => Number(state.organizationParameter?.SD0012) === 0

/** Loads the address of the member system. Without it goods are sold to unknown customers. */
export async function GetMemberParameters() {
  const config = await call.get<typeof state.POSforCRMParameter | null>(
    'retailPort',
    'SdPosConfig/GetMemberServerConfig',
    undefined,
    { quiet: true },
  )
  if (config) state.POSforCRMParameter = config
}

/** The address of the member system, empty if the chain has none. The till may have been opened without it. */
export async function memberAddress() {
  if (!state.POSforCRMParameter.reuestUrl) await GetMemberParameters()
  return state.POSforCRMParameter.reuestUrl
}

/** Whether the member system can be asked, or there is none. */
export const knowsMembers = async () => !hasMemberSystem() || !!(await memberAddress())
