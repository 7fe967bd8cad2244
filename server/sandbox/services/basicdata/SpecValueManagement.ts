import { dictionaryCalls, entriesOf, specValueBook, type Entry } from '../../masterData/dictionaries'
import { service } from '../../service'

export default service({
  /** Of all specifications for 0, which comes as a text. */
  GetSpecId: (request) => entriesOf(specValueBook, request, { specId: (value, asked) => !Number(asked) || Number((value as Entry).specId) === Number(asked) }),
  ...dictionaryCalls(specValueBook),
})
