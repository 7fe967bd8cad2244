import { computed, shallowRef, watch } from 'vue'
import { call } from '@/api'
import { useAnswer } from '@/reports/question'
import type { UsedPlace } from './place'

/** A year, and its months that have figures. */
interface Year {
  date: string
  node: number[]
}
interface Chosen {
  year: string
  month: number
}
/** A month in the format of the services: "2024/5/1 00:00:00". */
const monthText = ({ year, month }: Chosen) => `${year}/${month}/1 00:00:00`

/**
 * The figures of a shop, one month at a time. It begins with the last month of the first year, unless the page was opened for
 * another one. For a shop without months nothing is requested, and nothing of the last shop is shown.
 */
export function useShopMonths<Month>(
  { place }: UsedPlace,
  { service, method, initialMonth }: { service: string; method: string; initialMonth?: Chosen },
) {
  const shop = computed(() => ({ shopId: place.value.shopId, shopName: place.value.shopName }))
  const chosen = shallowRef<Chosen>()
  let monthToOpen = initialMonth
  const years = useAnswer({ now: shop }, async (asked, signal) =>
    asked.shopId
      ? ((await call.post<Year[] | null>('settlementPort', `${service}/GetAppMonthData`, asked, { signal })) ?? [])
      : [],
  )
  const monthsOf = (year?: Year) => [...(year?.node ?? [])].sort((one, other) => other - one)
  const chooseYear = (year: string) => {
    const [month] = monthsOf(years.answer.value?.find(({ date }) => date === year))
    chosen.value = month ? { year, month } : undefined
  }

  watch(years.answer, (loadedYears) => {
    if (!loadedYears) return void (chosen.value = undefined)
    const isKnown = ({ year, month }: Chosen) =>
      loadedYears.some(({ date, node }) => date === year && node.includes(month))
    // Loading again keeps the chosen month.
    const wantedMonth = chosen.value ?? monthToOpen
    monthToOpen = undefined
    if (wantedMonth && isKnown(wantedMonth)) chosen.value = wantedMonth
    else if (loadedYears[0]) chooseYear(loadedYears[0].date)
    else chosen.value = undefined
  })

  const question = computed(() => ({
    dateTime: chosen.value ? monthText(chosen.value) : '',
    shopId: place.value.shopId,
  }))
  const month = useAnswer({ now: question }, (asked, signal) =>
    asked.dateTime
      ? call.post<Month | null>('settlementPort', `${service}/${method}`, asked, { signal })
      : Promise.resolve(null),
  )
  return {
    years,
    month,
    chosen,
    question,
    chooseYear,
    months: computed(() => monthsOf(years.answer.value?.find(({ date }) => date === chosen.value?.year))),
    chooseMonth: (number: number) => chosen.value && (chosen.value = { ...chosen.value, month: number }),
  }
}
export type ShopMonths = Pick<
  ReturnType<typeof useShopMonths>,
  'years' | 'chosen' | 'months' | 'chooseYear' | 'chooseMonth'
>
