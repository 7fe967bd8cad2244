import { useTexts } from '@/api'
import { useSmsCode } from '@/components'
import { gateway, isPhone } from './accounts'

interface Request {
  phone: string
  /** The purpose of the code. */
  verifyInterface: string
  customerIds?: number[]
}

/** A code that a wholesale customer gets, and tells the user. */
export function useCustomerCode(request: () => Request) {
  const t = useTexts('HomePageAPP')
  return useSmsCode({
    fault() {
      if (!request().phone) return t('enterPhone', '请输入电话号码')
      return isPhone(request().phone) ? undefined : t('enterValidPhone', '请输入正确的电话号码')
    },
    sendCode: async () => (await gateway.post('/customer/send/phone/code', { customerIds: [], ...request() })).message,
    check: (code) => gateway.post('/customer/check/phone/code', { customerIds: [], ...request(), code }),
    wrongCodeText: ['wrongSmsCode', '验证码错误'],
    labels: [
      ['sendSmsCode', '发送验证码'],
      ['sendAgainIn', '{0}秒后重试'],
    ],
  })
}
