import { serviceUrl, type Translate } from '@/api'
import { isSameJson } from '@/common'
import { usePicks } from '@/select'
import { useScope } from '@/store'
import { asker } from './asker'

export interface Organisation {
  id: number
  ouName: string
}

interface Rules {
  /** The organisations that are shown now: the tree ticks them. */
  chosen: () => number[]
  multiple?: boolean
  /** No organisation is a choice, too. Elsewhere it stands for the user's own, if there is one. */
  mayEmpty?: boolean
  /** 2: those that do business; 0: all. */
  ouType?: number
  /** Leaves out organisations that were closed. */
  onlyOpen?: boolean
  onlyLeaves?: boolean
}

/** The organisation whose figures a report shows, and the tree to choose another. Store and customer users have no choice. */
export function useOrganisation(
  t: Translate,
  choose: (chosen: Organisation[]) => void,
  { chosen, multiple = false, mayEmpty = false, ouType = 2, onlyOpen = false, onlyLeaves }: Rules,
) {
  const { ouId, ouName } = useScope()
  const { isStore, isCustomer, shop } = asker()
  /** The initial one. */
  const own = { id: ouId, ouName: isStore ? (shop?.name ?? ouName) : ouName }
  const { pickInTree } = usePicks({
    reportOu(rows) {
      const found = rows.map(({ key, name }) => ({ id: Number(key), ouName: String(name) }))
      const now = found.map(({ id }) => id)
      // Another organisation has other shops and areas. What was ticked already changes nothing.
      if ([ticked(), chosen()].some((ids) => isSameJson([...ids].sort(), [...now].sort()))) return
      choose(found.length || mayEmpty || !ouId ? found : [own])
    },
  })
  /** The user's own stands for everything below it: ticked, it would have to be unticked before each other choice. */
  const ticked = () => (multiple && String(chosen()) === String(ouId) ? [] : chosen())
  return {
    own,
    open:
      isStore || isCustomer
        ? undefined
        : () =>
            pickInTree({
              key: 'reportOu',
              title: t('SelectOu', '选组织'),
              label: 'ouName',
              value: 'id',
              childrenKey: 'children',
              type: 'get',
              queryKey: 'ouName',
              multiple,
              ticked: ticked(),
              onlyLeaves,
              params: { ouType, ...(onlyOpen && { Status: 1, UnfilterByRole: false }) },
              url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
            }),
  }
}
