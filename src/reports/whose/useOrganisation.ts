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
  /** The organisations that are shown now, which are ticked in the tree. */
  chosenIds: () => number[]
  multiple?: boolean
  /**
   * The user may also choose no organisation. Without this option, an empty choice stands for the user's own organisation, if
   * there is one.
   */
  mayEmpty?: boolean
  /** 2: organisations that do business; 0: all organisations. */
  ouType?: number
  /** Leaves out organisations that were closed. */
  onlyOpen?: boolean
  onlyLeaves?: boolean
}

/** The organisation whose figures a report shows, and the tree to choose another. Store and customer users have no choice. */
export function useOrganisation(
  t: Translate,
  choose: (chosen: Organisation[]) => void,
  { chosenIds, multiple = false, mayEmpty = false, ouType = 2, onlyOpen = false, onlyLeaves }: Rules,
) {
  const { ouId, ouName } = useScope()
  const { isStore, isCustomer, shop } = asker()
  /** The initial organisation. */
  const ownOu = { id: ouId, ouName: isStore ? (shop?.name ?? ouName) : ouName }
  const { pickInTree } = usePicks({
    reportOu(rows) {
      const organisations = rows.map(({ key, name }) => ({ id: Number(key), ouName: String(name) }))
      const pickedIds = organisations.map(({ id }) => id)
      // An unchanged choice is ignored. Only another organisation has other shops and areas.
      if ([tickedIds(), chosenIds()].some((ids) => isSameJson([...ids].sort(), [...pickedIds].sort()))) return
      choose(organisations.length || mayEmpty || !ouId ? organisations : [ownOu])
    },
  })
  /**
   * Where several organisations can be chosen, the user's own isn't ticked. It stands for everything below it, and would have
   * to be unticked before any other choice.
   */
  const tickedIds = () => (multiple && String(chosenIds()) === String(ouId) ? [] : chosenIds())
  return {
    ownOu,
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
              ticked: tickedIds(),
              onlyLeaves,
              params: { ouType, ...(onlyOpen && { Status: 1, UnfilterByRole: false }) },
              url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
            }),
  }
}
