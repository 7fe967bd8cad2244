import { shallowRef } from 'vue'
import { call, showError } from '@/api'

export interface Country {
  /** "86" */
  codeValue: string
  /** "中国大陆 +86" */
  countryAndCodeValue: string
  /** The form of its mobile numbers, where it is known. */
  regexp?: string | null
}

/** The countries whose mobile numbers people have. Until they are known any number will do. */
export const countries = shallowRef<Country[]>([])

export async function loadCountries() {
  try {
    countries.value = await call.get<Country[]>('basicPort', 'BasCountryCodeList/GetAll', { CodeTypeId: 1 })
  } catch (error) {
    showError(error)
  }
}
