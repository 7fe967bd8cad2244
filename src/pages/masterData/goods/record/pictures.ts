import type { Spec } from './skus'

export interface Picture {
  pictureUrl: string
  /** Stands for its colour. */
  isMain: boolean
  [field: string]: unknown
}

/** The pictures of one colour, or of goods that come in none. */
export interface ColourPictures {
  specId_SpecName: string
  specId: number
  specValueId: number
  specValueCode: string
  specValueName: string
  productId: number
  productPicture: Picture[] | null
  [field: string]: unknown
}

const withoutColour = (productId: number): ColourPictures => ({
  specId_SpecName: '',
  specId: 0,
  specValueId: 0,
  specValueCode: '',
  specValueName: '',
  productId,
  productPicture: [],
})

/**
 * Room for the pictures of each colour, or of each value of whatever else the goods' pictures name; at first that is the
 * first of `specs`. A colour that stays keeps its own, and so does what belongs to none.
 */
export function picturesOf(specs: Spec[], pictures: ColourPictures[], productId: number): ColourPictures[] {
  const [own = specs[0]] = specs.filter(({ specId }) => pictures.some((row) => Number(row.specId) === Number(specId)))
  const find = (id: number) => pictures.find(({ specValueId }) => Number(specValueId) === Number(id))
  if (!own) return [find(0) ?? withoutColour(productId)]
  // The pictures stay while the user chooses other colours.
  if (!own.productSpecValue_GrandTable?.length) return pictures
  const others = pictures.filter(
    ({ specId, productPicture }) =>
      productPicture?.length &&
      (!Number(specId) || specs.some((spec) => spec !== own && spec.specId === Number(specId))),
  )
  const rows = own.productSpecValue_GrandTable.map(
    ({ specId, specValueId, specValueCode, specValueName }) =>
      find(specValueId) ?? {
        specId_SpecName: own.specName,
        specId,
        specValueId,
        specValueCode,
        specValueName,
        productId,
        productPicture: [],
      },
  )
  return [...rows, ...others]
}

/** The picture that stands for the goods: that of the first colour which has any. */
export function mainPicture(pictures: ColourPictures[]) {
  const shown = pictures.find(({ productPicture }) => productPicture?.length)?.productPicture
  return shown?.find(({ isMain }) => isMain)?.pictureUrl
}

/** Each colour has one picture that stands for it: the chosen one, the one that did so far, or the first. */
export function withMain(pictures: Picture[], chosen = pictures.find(({ isMain }) => isMain) ?? pictures[0]) {
  return pictures.map((picture) => ({ ...picture, isMain: picture.pictureUrl === chosen.pictureUrl }))
}
