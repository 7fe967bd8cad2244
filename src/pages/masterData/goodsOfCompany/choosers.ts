import { settings } from '@/api'
import { addressOf, chainBasicData, isTrial } from '@/chain'
import { addRecordTypes, type RecordType, type SelectRow } from '@/select'

/** The choices for lists and forms of applications for goods, as kinds of the usual choosers. */
const goodsSettings = () => settings.chainGoods[isTrial() ? 'uat' : 'prod']

const values = (title: string, property: 'category' | 'model'): RecordType => ({
  title,
  httpMethod: 'get',
  service: () => addressOf('basicData'),
  method: 'PropertyValueManagement/GetPropertyId',
  name: 'propertyValueName',
  code: 'propertyValueCode',
  queryKey: 'SearchKey',
  get params() {
    return {
      dataType: 0,
      PropertyId: goodsSettings()[property],
      propertyValueCode: '',
      propertyValueName: '',
      Status: 1,
      SearchKey: '',
      Sorting: '',
    }
  },
})

addRecordTypes({
  applicant: {
    title: '组织',
    httpMethod: 'get',
    service: 'basicPort',
    method: 'OuManagement/GetOusByTypePage',
    name: 'ouName',
    code: 'ouCode',
    queryKey: 'searchKey',
    params: { ouType: 2, filterStatus: true, curouId: '', searchKey: '' },
  },
  goodsClass: values('类别', 'category'),
  goodsModel: values('款型', 'model'),
})

interface FilterGroup {
  configOutPutDtos?: { crmFlterConfigItems?: { id: number | string; displayValue: string }[] | null }[] | null
}

/** Loads the series or the projects. Both are among the filters for goods, at positions agreed on with the chain. */
export async function loadFilterForGoods(which: 'series' | 'project'): Promise<SelectRow[]> {
  const groups = await chainBasicData<FilterGroup[] | null>(
    'BasFlterConfigApplication/GetBasFlterConfigGroupForGoods',
    { isEnabled: true, maxResultCount: 100_000 },
  )
  const items = groups?.[1]?.configOutPutDtos?.[goodsSettings()[which]]?.crmFlterConfigItems ?? []
  return items.map(({ id, displayValue }) => ({
    id: Number(id),
    propertyValueCode: Number(id),
    propertyValueName: displayValue,
  }))
}
