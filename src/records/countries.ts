import { shallowRef } from 'vue'
import { call, showError } from '@/api'

export interface Country {
  /** "86" */
  codeValue: string
  /** "中国大陆 +86" */
  countryAndCodeValue: string
  /** The pattern of the country's mobile numbers, if it is known. */
  regexp?: string | null
}

/** The countries to choose from for mobile numbers. Until they are loaded any number is accepted. */
export const countries = shallowRef<Country[]>([])

/** Returns whether the countries are known now. If not, the user has seen why. */
export async function loadCountries() {
  try {
    countries.value =
      (await call.get<Country[] | null>('basicPort', 'BasCountryCodeList/GetAll', { CodeTypeId: 1 })) ?? []
    return true
  } catch (error) {
    showError(error)
    return false
  }
}
