import { plugin } from '@/platform'
import { call } from './call'

/** Tells the back end where this device takes its messages, on devices that take any. */
export async function recordClientId() {
  const push = plugin<{ getClientId(): Promise<{ clientId: string; appId: string }> }>('PushModule')
  if (!push) return
  try {
    await call.post('basicPort', 'User/RecordClientId', await push.getClientId(), { quiet: true })
  } catch (error) {
    console.error('push client id', error)
  }
}
