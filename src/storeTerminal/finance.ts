import { call, findRow, showError } from '@/api'
import { orNothing } from '@/changes'
import type { RequestInfo } from './kinds'

/** A finance class of a request, by its code. */
export interface ClassCode {
  paraValue: string
}

interface FinanceClass {
  id: number
  fclassCode?: string
  fclassName: string
}

/** The classes that head office allows for an organisation. */
export async function classCodes(
  { financeParameter }: Pick<RequestInfo, 'financeParameter'>,
  ouId: number | '',
): Promise<ClassCode[]> {
  const parameters = await orNothing(
    call.post<{ multialedList?: ClassCode[] | null }[] | null>('basicPort', 'BasParaConfig/GetParasByCodes', {
      isGroupMax: false,
      ouId,
      shopId: 0,
      paraCodes: [financeParameter],
    }),
    showError,
  )
  return parameters?.[0]?.multialedList ?? []
}

/** The default class of a new request: the last allowed one. */
export async function defaultClass(codes: ClassCode[]) {
  const code = codes.at(-1)?.paraValue
  if (!code) return { financeClassId: 0, financeClassName: '' }
  const fetchClasses = (MaxResultCount: number) =>
    call.get<{ items: FinanceClass[] }>('basicPort', 'FinanceClass/GetAll', {
      FclassCode: code,
      FclassName: '',
      StartDateTime: '',
      EnDateTime: '',
      SearchType: 0,
      SkipCount: 0,
      MaxResultCount,
    })
  const financeClass = await findRow(fetchClasses, 10, 'fclassCode', code)
  return { financeClassId: financeClass?.id ?? 0, financeClassName: financeClass?.fclassName ?? '' }
}
