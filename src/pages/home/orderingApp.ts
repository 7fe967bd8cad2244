import { device, plugin, toast } from '@/platform'
import { kept, type UserContact } from '@/store'

/** Starts another app of the device. */
interface AppLauncher {
  launch(app: { package: string; action: string; extras: Record<string, unknown> } | { url: string }): Promise<void>
}
const launcher = () => plugin<AppLauncher>('AppLauncher')

export const canLaunchOrdering = () => !!launcher()

/** Opens the ordering app for one of the user's customers. It signs the user in itself: no token goes along. */
export async function hanldeJumpOtherApp({ contactId }: Pick<UserContact, 'contactId'>) {
  const userCode = kept.userCode.get() ?? ''
  const userName = userCode.includes('@') ? userCode : `${userCode}@${kept.groupCodeInfo.get()}`
  const query = `userName=${encodeURIComponent(userName)}&customerId=${encodeURIComponent(contactId)}`
  const app =
    device.platform === 'ios'
      ? { url: `chainOrdering://open?page=login&${query}` }
      : {
          package: 'app.chain.ordering',
          action: `chainOrdering://from=retail&customerId=${encodeURIComponent(contactId)}&userName=${encodeURIComponent(userName)}`,
          extras: { customerId: contactId, userName, from: 'retail' },
        }
  try {
    await launcher()!.launch(app)
  } catch (error) {
    console.error('启动失败：', error)
    toast('启动失败,请检查是否已安装订货应用')
  }
}
