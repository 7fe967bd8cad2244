import { reactive } from 'vue'
import { call, rowsFrom, type Text } from '@/api'
import { kept } from '@/store'

interface Option {
  value: number
  text: Text
}
export interface Buyer {
  id: number
  displayName: string
}
interface PropertyValue {
  id: number
  propertyValueName: string
}
const allInOnePage = { SkipCount: 0, MaxResultCount: 99999 }

const valuesOf = async (PropertyCode: string) =>
  rowsFrom<PropertyValue>(
    await call.get('basicPort', 'PropertyValueManagement/GetSysProValueByCode', {
      PropertyCode,
      PropertyValueCode: '',
      PropertyValueName: '',
      Sorting: '',
      ...allInOnePage,
    }),
  )

export const allBuyers = async () =>
  rowsFrom<Buyer>(
    await call.post('basicPort', 'User/GetUsersForEmployeeType', {
      searchKey: '',
      sorting: '',
      ouId: [kept.ouId.get()],
      employeeTypeid: [9],
      ...allInOnePage,
    }),
  )
export const scoringRules = async () =>
  rowsFrom<{ id: number; evaluativeRuleName: string }>(
    await call.post('mPlan', 'EvaluativeRule/GetAll', {
      ouID: [],
      EvaluativeRuleName: '',
      ...allInOnePage,
    }),
  )

/** The filters of the lists. Their options load beside the rows; a list works without them. */
export function usePlanFilters({ withBuyers = false } = {}) {
  const [years, seasons, bands, buyers] = [
    reactive<Option[]>([]),
    reactive<Option[]>([]),
    reactive<Option[]>([]),
    reactive<Option[]>([]),
  ]
  const fill = (options: Option[], request: Promise<Option[]>) =>
    void request.then(
      (found) => options.push(...found),
      (error) => console.warn('filter without options', error),
    )
  const byId = (code: string) =>
    valuesOf(code).then((values) =>
      values.map(({ id, propertyValueName }): Option => ({ value: id, text: [`${code}${id}`, propertyValueName] })),
    )
  fill(
    years,
    valuesOf('Year').then((values) =>
      values.map(({ propertyValueName }): Option => ({
        value: Number(propertyValueName),
        text: [`Year${propertyValueName}`, `${propertyValueName}年`],
      })),
    ),
  )
  fill(seasons, byId('Season'))
  fill(bands, byId('Band'))
  if (withBuyers)
    fill(
      buyers,
      allBuyers().then((found) =>
        found.map(({ id, displayName }): Option => ({ value: id, text: [`buyer${id}`, displayName] })),
      ),
    )
  return [
    { kind: 'choice' as const, label: ['year', '年份'] as Text, field: 'year' as const, options: years },
    { kind: 'choice' as const, label: ['season', '季节'] as Text, field: 'season' as const, options: seasons },
    { kind: 'choice' as const, label: ['band', '波段'] as Text, field: 'bandId' as const, options: bands },
    ...(withBuyers
      ? [{ kind: 'choice' as const, label: ['buyer', '买手'] as Text, field: 'buyerId' as const, options: buyers }]
      : []),
  ]
}
