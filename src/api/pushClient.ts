import { plugin } from '@/platform'
import { call } from './call'

/** Registers this device for push messages, if it can receive any. */
export async function recordClientId() {
  const push = plugin<{ getClientId(): Promise<{ clientId: string; appId: string }> }>('PushModule')
  if (!push) return
  try {
    await call.post('basicPort', 'User/RecordClientId', await push.getClientId(), { quiet: true })
  } catch (error) {
    console.error('push client id', error)
  }
}
