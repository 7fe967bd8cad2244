import { stored } from '@/platform'
import type { ColourPictures } from './pictures'
import type { Spec, SpecValue } from './skus'

/*
 * Passed between the goods record and its pages for values and pictures. A question is an object and its answer an array, so
 * an abandoned question is never mistaken for an answer.
 */
const storageOptions = { in: 'session', until: 'signOut' } as const

export const goodsSpecs = stored<{ productSpec_ChildTable: Spec[]; goodsId: number } | Spec[]>(
  'productSpec_ChildTable',
  storageOptions,
)
/** The specification whose values are chosen. */
export const specGroup = stored<{
  basSpecgroupId: number
  goodsId: number
  specId: number
  categoryId: number
  productSpecValue_GrandTable: { productSpecValue_GrandTable: SpecValue[] }[]
}>('productSpec_Group', storageOptions)
export const goodsPictures = stored<
  { productPicture_ChildTable: ColourPictures[]; goodsId: number } | ColourPictures[]
>('productPicture_ChildTable', storageOptions)
/** The picture that is being viewed. */
export const pictureShown = stored<string>('productPicture_Show', storageOptions)
