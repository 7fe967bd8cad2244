import { onScopeDispose, ref } from 'vue'
import { showError } from '@/api'
import { SendWxMsg, SMSVerificationCode, VerifyMemberPwd } from '@/members'
import { toast, withLoading } from '@/platform'
import { useTillTexts } from '../counter/texts'
import { memberIsVerified } from './member'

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
  done: () => void,
) {
  const t = useTillTexts()
  const code = ref('')
  /** Seconds until another code may be sent. */
  const wait = ref(0)
  const busy = ref(false)
  let expected = ''
  let timer: ReturnType<typeof setInterval> | undefined
  onScopeDispose(() => clearInterval(timer))

  function countDown() {
    wait.value = 60
    clearInterval(timer)
    timer = setInterval(() => --wait.value || clearInterval(timer), 1000)
  }

  async function sendVerificationCode() {
    if (wait.value || busy.value) return
    busy.value = true
    const { mobile, way } = member()
    try {
      const sent = await withLoading(t('SendingVerificationCode', '正在发送验证码'), () =>
        way === 'wechat' ? SendWxMsg(mobile) : SMSVerificationCode(mobile),
      )
      expected = typeof sent === 'string' || typeof sent === 'number' ? String(sent) : ''
      if (expected) countDown()
      else toast(t('VerificationCodeSendingFailed', '验证码发送失败'))
    } catch (error) {
      showError(error)
    } finally {
      busy.value = false
    }
  }

  async function determine() {
    const text = code.value.trim()
    if (!text || busy.value) return
    const { cardCode, way } = member()
    if (way === 'phone' || way === 'wechat') {
      if (!expected || text !== expected)
        return toast(expected ? t('wrongCode', '验证码不正确') : t('sendCodeFirst', '请先发送验证码'))
    } else {
      busy.value = true
      try {
        await withLoading(t('verifying', '正在验证'), () => VerifyMemberPwd(cardCode, text, way === 'dynamic'))
      } catch (error) {
        return showError(error)
      } finally {
        busy.value = false
      }
    }
    expected = code.value = ''
    // The verification is valid for the whole sale, even if the coupon that required it is refused.
    memberIsVerified(cardCode)
    done()
  }

  return { code, wait, busy, sendVerificationCode, determine }
}
