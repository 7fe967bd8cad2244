import { call } from '@/api'
import PhoneField from './PhoneField.vue'
import type { RecordRow } from './rows'

export interface Country {
  /** "86" */
  codeValue: string
  /** "中国大陆 +86" */
  countryAndCodeValue: string
  /** The form of its mobile numbers, where it is known. */
  regexp?: string | null
}

/** The countries whose mobile numbers people have. */
export const getCountries = () => call.get<Country[]>('basicPort', 'BasCountryCodeList/GetAll', { CodeTypeId: 1 })

interface WithCountry {
  moblieAreaCode?: string
}
/** One that is not offered stays as it is. */
const countryOf = ({ moblieAreaCode }: WithCountry) => moblieAreaCode || '86'

/** A mobile number with its country. */
export function phoneRow<R extends WithCountry>(field: keyof R & string, countries: () => Country[]): RecordRow<R> {
  return {
    kind: 'own', label: ['mobileNumber', '手机号'], field, view: PhoneField,
    props: (record) => ({ countries: countries(), country: countryOf(record) }),
    faultOf(record) {
      const number = record[field] as string
      const pattern = countries().find(({ codeValue }) => codeValue === countryOf(record))?.regexp
      return number && pattern && !new RegExp(pattern).test(number) ? ['PleaseEnterValidMobile', '请输入合法的手机号码'] : undefined
    },
  }
}
