import { serviceUrl, type Translate } from '@/api'
import { usePicks } from '@/select'
import { useScope } from '@/store'
import { asker } from './asker'

export interface Organisation {
  id: number
  ouName: string
}

/** The organisation whose figures a report shows, and the tree to choose another. Store and customer users have no choice. */
export function useOrganisation(
  t: Translate,
  choose: (chosen: Organisation[]) => void,
  {
    multiple = false,
    chosen: chosenNow,
    ouType = 2,
    onlyOpen = false,
    ...rules
  }: {
    multiple?: boolean
    /** 2: those that do business; 0: all. */
    ouType?: number
    /** Leaves out organisations that were closed. */
    onlyOpen?: boolean
    onlyLeaves?: boolean
    /** The present choice, where a page begins with one. */
    chosen?: () => number
  } = {},
) {
  const { ouId, ouName } = useScope()
  const { isStore, isCustomer, shop } = asker()
  /** The initial choice in the tree. The user's own organisation stands for everything below it, and isn't ticked. */
  let ticked: number[] = []
  const { pickInTree } = usePicks({
    reportOu(rows) {
      ticked = rows.map(({ key }) => Number(key))
      choose(rows.map(({ key, name }) => ({ id: Number(key), ouName: String(name) })))
    },
  })
  return {
    /** The initial one. */
    own: { id: ouId, ouName: isStore ? (shop?.name ?? ouName) : ouName },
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
              ticked: chosenNow ? [chosenNow()] : ticked,
              onlyLeaves: rules.onlyLeaves,
              params: { ouType, ...(onlyOpen && { Status: 1, UnfilterByRole: false }) },
              url: serviceUrl('basicPort', 'OuManagement/GetTreeWithOuType'),
            }),
  }
}
