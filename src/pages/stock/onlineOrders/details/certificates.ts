import type { Text } from '@/api'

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

export const infoCardList = [
  { itemName: '港澳通行证', itemValue: 1 },
  { itemName: '居民身份证', itemValue: 4 },
  { itemName: '回乡证', itemValue: 2 },
  { itemName: '国际护照', itemValue: 3 },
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

const required: [field: keyof Certificate, text: Text][] = [
  ['certificateName', ['cName', '请输入姓名']],
  ['certificateType', ['idcardTypeidTValue', '请选择证件类型']],
  ['certificateCode', ['IdcardNo', '请输入证件号码']],
  ['certificateMobile', ['cellPhoneNumber', '请输入手机号码']],
]

/** The first thing that is wrong with a certificate. `others` are those beside it. */
export function certificateFault(form: Certificate, others: Certificate[]): Text | undefined {
  const code = form.certificateCode.trim()
  if (code && others.some(({ certificateCode }) => certificateCode === code))
    return ['IDNumberCannotBeDuplicated', '证件号码不可以重复，请重新输入']
  return required.find(([field]) => !String(form[field] || '').trim())?.[1]
}
