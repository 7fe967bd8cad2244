import { reactive } from 'vue'
import { useHeaderCopy } from '@/bills'
import { useScope } from '@/store'
import { moreLocks } from './fieldLocks'
import { setApplicationMainDataStorage, setApplicationMainDataBack } from './kept'
import { request } from './request'
import { requestKind } from './requestKind'
import { useRequestHeader } from './useRequestHeader'

/** All of a request's header, as a copy that counts once it is confirmed. */
export function useMore() {
  // Read, not taken: after a reload the page shows the same again.
  const given = setApplicationMainDataStorage.get()
  const { from = '', ifShopQueryAssignment = false, systemParams = {} } = given?.defaParams ?? {}
  const parameters = reactive({ ...request.parameters.own, ...systemParams })
  const more = useHeaderCopy(given?.data ?? request.newHeader(), !!given?.isModifiable, (edited) => setApplicationMainDataBack.set(edited))

  const header = useRequestHeader(more.form, {
    kind: requestKind(from), scope: useScope(), locks: moreLocks,
    parameters: () => parameters,
    isAssigned: () => ifShopQueryAssignment,
  })
  return { more, header }
}
