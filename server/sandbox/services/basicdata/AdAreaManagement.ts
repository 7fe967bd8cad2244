import { Plain, service } from '../../service'

type Area = [id: number, areaName: string, below?: Area[]]

const areas: Area[] = [
  [
    330000,
    '浙江省',
    [
      [
        330100,
        '杭州市',
        [
          [330102, '上城区'],
          [330106, '西湖区'],
          [330108, '滨江区'],
          [330110, '余杭区'],
        ],
      ],
      [330200, '宁波市', [[330212, '鄞州区']]],
      [
        330600,
        '绍兴市',
        [
          [330602, '越城区'],
          [330603, '柯桥区'],
        ],
      ],
    ],
  ],
  [
    310000,
    '上海市',
    [
      [
        310100,
        '上海市',
        [
          [310101, '黄浦区'],
          [310115, '浦东新区'],
        ],
      ],
    ],
  ],
  [
    320000,
    '江苏省',
    [
      [
        320100,
        '南京市',
        [
          [320102, '玄武区'],
          [320106, '鼓楼区'],
        ],
      ],
    ],
  ],
]

const areasBelow = (id: number, among = areas): Area[] | undefined =>
  among.find(([areaId]) => areaId === id)?.[2] ??
  among.map((area) => areasBelow(id, area[2] ?? [])).find((found) => found)

/** The areas from the province down to an area. */
function pathOf(isIt: (area: Area) => boolean, among = areas): Area[] | undefined {
  for (const area of among) {
    const path = isIt(area) ? [] : pathOf(isIt, area[2] ?? [])
    if (path) return [area, ...path]
  }
}

const tree = (among: Area[]): object[] =>
  among.map(([id, areaName, below = []]) => ({ id, areaName, childItems: tree(below) }))

export default service('everybody', {
  GetTreeByAreaId: ({ input }) => tree(Number(input.id) ? (areasBelow(Number(input.id)) ?? []) : areas),
  GetTree: () => new Plain(tree(areas)),
  /** The areas below another one, found by id or name; without either the provinces. */
  GetListByAdAreaId({ input }) {
    const above =
      Number(input.nodeId) || (input.parentName && pathOf(([, name]) => name === input.parentName)?.at(-1)?.[0])
    return (above ? (areasBelow(above) ?? []) : areas).map(([id, areaName]) => ({ id, areaName }))
  },
  Get: ({ input }) => ({
    id: Number(input.id),
    areaFullPathName:
      pathOf(([id]) => id === Number(input.id))
        ?.map(([, name]) => name)
        .join('>') ?? '',
  }),
})
