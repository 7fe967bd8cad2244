import type { Text, Translate } from '@/api'

export interface Certificate {
  /** 0 until it is saved. */
  id: number
  soId: number
  certificateType: number
  certificateTypeName: string
  certificateCode: string
  certificateName: string
  certificateMobile: string
}

export interface CertificateChanges {
  certificateList: Certificate[]
  deltedIds: number[]
}

/** The Chinese names are stored with the certificates. */
export const infoCardList: { value: number; text: Text }[] = [
  { value: 1, text: ['permitForHongKong', '港澳通行证'] },
  { value: 4, text: ['residentIdCard', '居民身份证'] },
  { value: 2, text: ['homeReturnPermit', '回乡证'] },
  { value: 3, text: ['internationalPassport', '国际护照'] },
]

export const newCertificate = (): Certificate => ({
  id: 0,
  soId: 0,
  certificateType: 0,
  certificateTypeName: '',
  certificateCode: '',
  certificateName: '',
  certificateMobile: '',
})

const enter: Text = ['pleaseEnter', '请输入{0}']
const choose: Text = ['PleaseSelect1', '请选择{0}']
const required: [field: keyof Certificate, prompt: Text, label: Text][] = [
  ['certificateName', enter, ['cName', '姓名']],
  ['certificateType', choose, ['idcardTypeidTValue', '证件类型']],
  ['certificateCode', enter, ['IdcardNo', '证件号码']],
  ['certificateMobile', enter, ['cellPhoneNumber', '手机号码']],
]

/** The message for the first fault of a certificate. `others` are the order's other certificates. */
export function certificateFault(form: Certificate, others: Certificate[], t: Translate) {
  const code = form.certificateCode.trim()
  if (code && others.some(({ certificateCode }) => certificateCode === code))
    return t('IDNumberCannotBeDuplicated', '证件号码不可以重复，请重新输入')
  const missing = required.find(([field]) => !String(form[field] || '').trim())
  if (!missing) return undefined
  const [, prompt, label] = missing
  return t(...prompt, t(...label))
}
