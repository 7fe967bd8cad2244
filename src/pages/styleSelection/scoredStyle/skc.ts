import { call, rowsFrom, withLists, type Text } from '@/api'
import type { Choice, RecordRow } from '@/records'
import {
  ask,
  currentBuyer,
  planning,
  planQuery,
  styleIdOf,
  type Skc,
  type SkcDetail,
  type SkcTask,
} from '@/styleSelection'
import SkcPictures from './SkcPictures.vue'
import TagField from './TagField.vue'

export interface Tag {
  ptagId: number
  ptagName: string
}
export interface TagGroup {
  ptags: { id: number; ptagName: string }[]
}

/** A style as it is edited. */
export interface EditedSkc extends Omit<Skc, 'tagIdList' | 'tagNameList'> {
  ptagList: Tag[]
}

interface Colour {
  id: number
  specValueName: string
}
/** The first ten colours are offered. */
export const colours = async () =>
  rowsFrom<Colour>(
    await call.get('basicPort', 'SpecValueManagement/GetSpecId', {
      SpecId: '',
      SpecValueCode: '',
      CnName: '',
      EnName: '',
      Status: '',
      Sorting: '',
      SpecCode: '01',
      SkipCount: 0,
      MaxResultCount: 10,
    }),
  )
/** A group may have no tags yet. */
export const tagGroups = async () =>
  rowsFrom<TagGroup>(
    await call.get('basicPort', 'TagManagement/GetAllPtag', { SearchKey: '', PtagTypeid: '', Status: '' }),
  ).map((group) => withLists(group, 'ptags'))

export const editedOf = ({
  id,
  taskId,
  seq,
  buyerId,
  buyerName,
  designNo,
  skcName,
  colorId,
  colorName,
  remark,
  pictureUrl,
  isPublished,
  ptagList,
}: SkcDetail): EditedSkc => ({
  id,
  taskId,
  seq,
  buyerId,
  buyerName,
  designNo,
  skcName,
  colorId,
  colorName,
  remark,
  pictureUrl: pictureUrl ?? [],
  isPublished,
  ptagList: ptagList ?? [],
})

export const savedOf = ({ ptagList, ...skc }: EditedSkc, isPublished: boolean): Skc => ({
  ...skc,
  tagIdList: ptagList.map(({ ptagId }) => ptagId),
  tagNameList: ptagList.map(({ ptagName }) => ptagName),
  isPublished,
})

/** The task's styles with this picture and design number: shows whether a new one without an answer was created. */
export async function findNew({ taskId, pictureUrl, designNo }: Pick<Skc, 'taskId' | 'pictureUrl' | 'designNo'>) {
  const lists = await Promise.all(
    [0, 1].map((IsFinish) =>
      ask<SkcTask>('ProductTask/GetSKCList', { ...planQuery(), buyerId: [currentBuyer().id], IsFinish }),
    ),
  )
  const task = lists.flatMap(({ data }) => data ?? []).find(({ id }) => id === taskId)
  const alike = (task?.pictureUrl ?? []).filter(
    (style) => (style.pictureUrl ?? '') === (pictureUrl[0]?.pictureUrl ?? ''),
  )
  const candidates = await Promise.all(
    alike.map(async (style) => {
      const id = styleIdOf(style)
      return { id, designNo: style.designNo ?? (await planning.style(id)).designNo }
    }),
  )
  return candidates.filter((style) => style.designNo === designNo).map(({ id }) => id)
}

export function rowsOf(offeredColours: Colour[], groups: TagGroup[]): RecordRow<EditedSkc>[] {
  const text = (key: string, words: string): Text => [key, words]
  return [
    { kind: 'own', label: text('pictures', '款图'), field: 'pictureUrl', view: SkcPictures },
    {
      kind: 'text',
      label: text('designNo', '设计号'),
      field: 'designNo',
      isRequired: () => true,
      missing: ['enterDesignNo', '请输入设计号'],
    },
    { kind: 'text', label: text('skcName', 'SKC名称'), field: 'skcName' },
    {
      kind: 'choice',
      label: text('colour', '颜色'),
      field: 'colorId',
      choices: offeredColours.map(({ id, specValueName }): Choice => ({
        value: id,
        text: [`colour${id}`, specValueName],
      })),
      alsoSets: (value) => ({ colorName: offeredColours.find(({ id }) => id === value)?.specValueName ?? '' }),
    },
    {
      kind: 'own',
      label: text('goodsTags', '商品标签'),
      field: 'ptagList',
      view: TagField,
      textOf: ({ ptagList }) => ptagList.map(({ ptagName }) => ptagName).join('、'),
      props: () => ({ groups }),
      isRequired: () => true,
      missing: ['chooseTags', '请选择商品标签'],
    },
    { kind: 'text', long: true, label: text('Remark', '备注'), field: 'remark' },
  ]
}
