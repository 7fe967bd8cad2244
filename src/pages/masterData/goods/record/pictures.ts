import type { Spec } from './skus'

export interface Picture {
  pictureUrl: string
  /** Whether this picture represents its colour. */
  isMain: boolean
  [field: string]: unknown
}

/** The pictures of one colour, or of goods without colours. */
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
 * Returns an entry for the pictures of each colour. If the pictures belong to another specification, there is an entry for
 * each of its values; by default it is the first of `specs`. Colours that remain keep their pictures, and pictures without a
 * colour are kept, too.
 */
export function picturesOf(specs: Spec[], pictures: ColourPictures[], productId: number): ColourPictures[] {
  const [pictureSpec = specs[0]] = specs.filter(({ specId }) =>
    pictures.some((row) => Number(row.specId) === Number(specId)),
  )
  const find = (id: number) => pictures.find(({ specValueId }) => Number(specValueId) === Number(id))
  if (!pictureSpec) return [find(0) ?? withoutColour(productId)]
  // While no colour is chosen, the user is about to choose others, so all pictures are kept.
  if (!pictureSpec.productSpecValue_GrandTable?.length) return pictures
  const otherPictures = pictures.filter(
    ({ specId, productPicture }) =>
      productPicture?.length &&
      (!Number(specId) || specs.some((spec) => spec !== pictureSpec && spec.specId === Number(specId))),
  )
  const rows = pictureSpec.productSpecValue_GrandTable.map(
    ({ specId, specValueId, specValueCode, specValueName }) =>
      find(specValueId) ?? {
        specId_SpecName: pictureSpec.specName,
        specId,
        specValueId,
        specValueCode,
        specValueName,
        productId,
        productPicture: [],
      },
  )
  return [...rows, ...otherPictures]
}

/** The picture that represents the goods: the main picture of the first colour that has pictures. */
export function mainPicture(pictures: ColourPictures[]) {
  const colourPictures = pictures.find(({ productPicture }) => productPicture?.length)?.productPicture
  return colourPictures?.find(({ isMain }) => isMain)?.pictureUrl
}

/** Marks the one picture that represents its colour: the chosen one, the previous one, or the first. */
export function withMain(pictures: Picture[], chosen = pictures.find(({ isMain }) => isMain) ?? pictures[0]) {
  return pictures.map((picture) => ({ ...picture, isMain: picture.pictureUrl === chosen.pictureUrl }))
}
