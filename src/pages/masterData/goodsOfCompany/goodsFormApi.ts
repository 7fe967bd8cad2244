import { rowsFrom, withLists } from '@/api'
import { chain, chainBasicData, chainDocuments, withId } from '@/chain'
import { GET_DAY } from '@/common'

/** Requests to the chain's gateway about goods and applications for them. Errors are thrown. */

export interface GoodsKind {
  id: number
  kindName: string
  remark?: string
  icon?: string
  status: number
  seq: number
  goodsFieldsList: GoodsField[]
  /** The ids, separated by commas. */
  categoryIds: string
  categoryName?: string[] | null
}

/** A field of the form. The kind of goods decides which fields there are. */
export interface GoodsField {
  fieldName: string
  displayName: string
  isShow: boolean
  required?: boolean
  /** 2 for a field that is typed. The others are chosen from a list. */
  controlType: number
  /** 1 is a property of the goods. */
  itemType: number
  propertyId?: number
  prompt?: string | null
  disabled?: boolean
  dictionaryJsonDto?: { ids: number[]; paramName: string[] } | null
}

export interface Property {
  propertyCode: string
  propertyValueId?: number | string
  propertyValueName: string
  propertyValueCode?: string
}
interface SpecValue {
  specValueName: string
  specValueCode: string
}
interface SpecGroup {
  specCode: string
  specValues: SpecValue[]
}

/** Goods that the chain has already. */
export interface KnownGoods {
  /** Empty if the chain has no goods with the code. */
  productId?: number | null
  qzUploadProductVo: {
    productCode: string
    productName: string
    barcode: string
    retailPrice: number
    brand?: { id: number; brandCode: string; brandName: string }
    unit?: { id: number; unitCode: string; unitName: string }
    category?: { id: number; categoryCode: string }
    specs?: SpecGroup[] | null
    [field: string]: unknown
  }
  productPropertyNameVos?: Property[] | null
}

/** An organisation's application, for new goods (1) or for goods that the chain already has (0). */
export interface Application {
  id: number
  ouId: number
  ouCode: string
  operationId: number
  productId?: number
  productCode: string
  productName: string
  specs: SpecGroup[]
  propertys: Property[]
  status: number
  businessStatus: number
  [field: string]: unknown
}

const extension = chain('goods')
const approvals = chainDocuments('goodsProductApprove')

export const getKinds = async () =>
  (await extension.get<{ data?: GoodsKind[] } | null>('/goods/kind/query/all', { page: 1, size: 2000 })).data?.data ??
  []
export const getKind = async (id: number) =>
  withLists((await extension.get<GoodsKind>('/goods/kind/query', { id, isShowDict: true })).data, 'goodsFieldsList')

export const getBrandListData = async () =>
  rowsFrom<{ id: number; brandCode: string; brandName: string }>(
    await chainBasicData('BrandManagement/GetAllForSelect', {
      skipCount: 0,
      routeName: 'goodsFiles',
      maxResultCount: 5000,
    }),
  )

interface Unit {
  id: number
  unitCode: string
  unitName: string
}
/** The service returns a tree of groups; the units are in the first group of the first one. */
export const getUnitData = async () =>
  rowsFrom<{ unitGroup?: { unitGroup?: Unit[] | null }[] | null }>(
    await chainBasicData('UnitManagement/GetUnitTree'),
  )[0]?.unitGroup?.[0]?.unitGroup ?? []

export const getPropertyListById = async (PropertyId: number) =>
  rowsFrom<{ id: number; propertyValueCode: string; propertyValueName: string }>(
    await chainBasicData('PropertyValueManagement/GetValueList', { PropertyId, Status: 1 }),
  )

/** The values of each specification that the goods of a category have. Of several groups of values the one with this name counts. */
export async function getSizeAndColorData(categoryID: string, groupName?: string) {
  const valuesBySpec: Record<string, (SpecValue & { specCode: string; specGroupCode: string })[]> = {
    Size: [],
    Color: [],
  }
  const feature = await chainBasicData<{ id: number } | null>('CategoryFeatureManagement/GetCategoryFeature', {
    categoryID,
  })
  const items = await chainBasicData<{ itemSourceId: number; specCode: string }[] | null>(
    'CategoryFeatureItemManagement/GetAllItem',
    { categoryID, CategoryFeatureId: feature?.id, ItemType: 2, filterDuplicates: true },
  )
  for (const { itemSourceId: SpecId, specCode } of items ?? []) {
    const groups = await chainBasicData<{ id: number; specgroupName: string; specgroupCode: string }[] | null>(
      'SpecgroupManagement/GetAllSepcGroupGrpc',
      {
        // The service requires this address as a parameter, in every installation.
        url: '/uat/basicdata/api/services/app/SpecgroupManagement/GetAllSepcGroupGrpc',
        categoryID,
        SpecId,
      },
    )
    const group = groups?.length === 1 ? groups[0] : groups?.find(({ specgroupName }) => specgroupName === groupName)
    const values = rowsFrom<SpecValue>(
      await chainBasicData('SpecValueManagement/GetProductSpecValue', {
        SpecId,
        ...(group && { SpecgroupId: group.id }),
      }),
    )
    valuesBySpec[specCode] = values.map((value) => ({
      ...value,
      specCode,
      specGroupCode: group?.specgroupCode ?? '',
    }))
  }
  return valuesBySpec
}

export interface Relatives {
  seriesId: number
  seriesPropertyValueName: string
  itemId: number
  itemPropertyValueName: string
  kindId: number
  kindPropertyValueName: string
}
/** The series and item that a style belongs to. */
export const getRelateByModel = async (id: number) =>
  (await extension.post<Relatives[]>('/common/query/info/by/model', [id])).data?.[0]

export const getGoods = async (productCode: string) =>
  (await extension.get<KnownGoods | null>('/qz/product/getPreviousProduct', { productCode })).data
export const goodsIsExist = async (productCode: string) =>
  (await extension.get<boolean>('/qz/product/isProductCodeExist', { productCode })).data
export const getGoodsDetail = async (basGoodsId: number | string) =>
  (
    await extension.get<{
      basGoodsProperties?: (Property & { id: number })[] | null
      basGoodsSpecGroups?: (SpecValue & { specCode: string })[] | null
    }>('/qz/product/getProductDetail', { basGoodsId })
  ).data

/** Files new applications. The gateway may accept some of them and refuse the others. */
export const addGoods = async (applications: object[]) =>
  (
    await approvals.post<{
      basGoods?: Application[] | null
      failedGoods?: { productCode: string; regMsg: string[] }[] | null
    }>('/qz/product/batchAdd', applications)
  ).data
export const editGoods = (id: number, application: object) =>
  approvals.put(withId('/qz/product/update', id), application)

/**
 * This organisation's applications for these codes that it can still change, newest first. After a lost response they show
 * whether the request succeeded.
 */
export async function getOpenApplications(ouId: number, productCodes: string[]) {
  const [from, until] = [-365, 1].map((days) => GET_DAY(days))
  const query = {
    productCodes,
    ouIds: [ouId],
    businessStatuses: [1, 2],
    statuses: [0, 3],
    startTime: from,
    endTime: until,
    isDesc: true,
    pageRequest: { page: 1, size: 5000 },
  }
  const { data } = await approvals.post<{ data?: Application[] | null }>('/qz/product/application/query', query)
  return (data?.data ?? []).filter(({ productCode }) => productCodes.includes(productCode))
}

/**
 * Whether the service has returned a value. Its list leaves out sizes, colours and properties, so an empty list doesn't mean
 * that a colleague has removed them.
 */
const isReturned = (value: unknown) => value != null && !(Array.isArray(value) && !value.length)

/**
 * The present state of an application at the gateway. Fields that the gateway doesn't return are taken from `fallback`.
 * Undefined once the applicant can no longer change the application.
 */
export async function applicationNow(ouId: number, { id, productCode }: Application, fallback: object) {
  const applications = await getOpenApplications(ouId, [String(productCode)])
  const application = applications.find((other) => Number(other.id) === Number(id))
  return (
    application &&
    Object.fromEntries(
      Object.entries(fallback).map(([field, value]) => [
        field,
        isReturned(application[field]) ? application[field] : value,
      ]),
    )
  )
}

const request = (application: Pick<Application, 'id'>) => ({
  billCode: application.id,
  data: application,
  moduleUrl: 'goodsProductApprove',
  note: '',
})
export const sendApplication = (application: Pick<Application, 'id'>) =>
  approvals.post('/qz/auditProduct/aud/send', request(application))
/** Sends several applications for review. The outcome arrives over the socket. */
export const sendApplications = (applications: Pick<Application, 'id'>[]) =>
  approvals.post('/qz/auditProduct/aud/ws/batch/send', applications.map(request))
export const withdrawApplication = (application: Pick<Application, 'id'>) =>
  approvals.post('/qz/auditProduct/aud/anti/send', request({ ...application, id: Number(application.id) }))
export const deleteApplication = (id: number | string) =>
  approvals.delete('/qz/auditProduct/aud/delete', { billCode: id, data: {}, note: '' })
export const applicationRights = () => extension.rights('goodsProductApprove')
