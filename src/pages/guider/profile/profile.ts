import { call } from '@/api'

export interface GuideProfile {
  nickName: string
  employeeCode: string
  /** The guide's motto, which customers see. */
  remark: string
  wxMobile: string
  wxAvatar: string
  qrcodeUrl: string
  logo: string
}
export const guideProfile = () => call.post<GuideProfile>('wx', 'GuiderV2Login/GuiderInfo')
