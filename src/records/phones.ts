import { countries } from './countries'
import PhoneField from './PhoneField.vue'
import type { RecordRow } from './rows'

interface WithCountry {
  moblieAreaCode?: string
}
/** A country code that isn't offered stays as it is. */
const countryOf = ({ moblieAreaCode }: WithCountry) => moblieAreaCode || '86'

/** A mobile number with its country. */
export const phoneRow = <R extends WithCountry>(field: keyof R & string): RecordRow<R> => ({
  kind: 'own',
  label: ['mobileNumber', '手机号'],
  field,
  view: PhoneField,
  props: (record) => ({ country: countryOf(record) }),
  textOf: (record) => (record[field] ? `+${countryOf(record)} ${record[field]}` : ''),
  faultOf(record) {
    const number = record[field] as string
    const pattern = countries.value.find(({ codeValue }) => codeValue === countryOf(record))?.regexp
    return number && pattern && !new RegExp(pattern).test(number)
      ? ['PleaseEnterValidMobile', '请输入合法的手机号码']
      : undefined
  },
})
