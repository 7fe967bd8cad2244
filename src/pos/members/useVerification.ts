import { onScopeDispose, ref } from 'vue'
import { showError } from '@/api'
import { SendWxMsg, SMSVerificationCode, VerifyMemberPwd } from '@/members'
import { toast, withLoading } from '@/platform'
import { useTillTexts } from '../counter/texts'
import { markMemberVerified } from './member'

/** How a member proves who it is. */
export const verifications = {
  phone: ['verificationCode', '手机验证'],
  wechat: ['WechatVerificationCode', '微信验证'],
  password: ['passwordAuthentication', '密码验证'],
  dynamic: ['DynamicCode', '会员动态码'],
} satisfies Record<string, [key: string, text: string]>
export type Verification = keyof typeof verifications

/**
 * Verifies a member. The member system returns the code that it has sent, which is compared here. It is forgotten once
 * used, and nothing matches a code that was never sent. Passwords and the codes of the member's app are checked by the
 * member system.
 */
export function useVerification(
  member: () => { mobile: string; cardCode: string; way: Verification },
  onVerified: () => void,
) {
  const t = useTillTexts()
  const code = ref('')
  /** Seconds until another code may be sent. */
  const secondsToWait = ref(0)
  const isBusy = ref(false)
  let expectedCode = ''
  let timer: ReturnType<typeof setInterval> | undefined
  onScopeDispose(() => clearInterval(timer))

  function countDown() {
    secondsToWait.value = 60
    clearInterval(timer)
    timer = setInterval(() => --secondsToWait.value || clearInterval(timer), 1000)
  }

  async function sendVerificationCode() {
    if (secondsToWait.value || isBusy.value) return
    isBusy.value = true
    const { mobile, way } = member()
    try {
      const reply = await withLoading(t('SendingVerificationCode', '正在发送验证码'), () =>
        way === 'wechat' ? SendWxMsg(mobile) : SMSVerificationCode(mobile),
      )
      expectedCode = typeof reply === 'string' || typeof reply === 'number' ? String(reply) : ''
      if (expectedCode) countDown()
      else toast(t('VerificationCodeSendingFailed', '验证码发送失败'))
    } catch (error) {
      showError(error)
    } finally {
      isBusy.value = false
    }
  }

  async function determine() {
    const text = code.value.trim()
    if (!text || isBusy.value) return
    const { cardCode, way } = member()
    if (way === 'phone' || way === 'wechat') {
      if (!expectedCode || text !== expectedCode)
        return toast(expectedCode ? t('wrongCode', '验证码不正确') : t('sendCodeFirst', '请先发送验证码'))
    } else {
      isBusy.value = true
      try {
        await withLoading(t('verifying', '正在验证'), () => VerifyMemberPwd(cardCode, text, way === 'dynamic'))
      } catch (error) {
        return showError(error)
      } finally {
        isBusy.value = false
      }
    }
    expectedCode = code.value = ''
    // The verification is valid for the whole sale, even if the coupon that required it is refused.
    markMemberVerified(cardCode)
    onVerified()
  }

  return { code, secondsToWait, isBusy, sendVerificationCode, determine }
}
