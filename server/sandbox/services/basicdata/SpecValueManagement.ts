import { fitting, like } from '../../engine/list'
import { dictionaryCalls, entriesOf, specValueBook, type Entry } from '../../masterData/dictionaries'
import { paged, service } from '../../service'

export default service('everybody', {
  /** Of all specifications for 0, which comes as a text. */
  GetSpecId: (request) =>
    entriesOf(specValueBook, request, {
      specCode: (value, asked) => asked !== '01' || Number((value as Entry).specId) === 1,
      specId: (value, asked) => !Number(asked) || Number((value as Entry).specId) === Number(asked),
    }),
  /** Those that goods may come in; one group has the waists alone. */
  GetProductSpecValue({ input, world }) {
    const isOffered = ({ specId, status, specValueName }: Entry) =>
      Number(specId) === Number(input.specId) &&
      Number(status) &&
      (Number(input.specgroupId) !== 21 || /^\d+$/.test(String(specValueName)))
    const found = fitting(specValueBook.rows(world).filter(isOffered), input, {
      searchKey: like('specValueCode', 'specValueName'),
    })
    return input.maxResultCount ? paged(found, input) : found
  },
  ...dictionaryCalls(specValueBook),
})
