/** What a device is used for. */
export const types = [
  { typeName: '前店', note: '前店说明', typeId: 0, isDefault: true },
  { typeName: '后仓', note: '后仓说明', typeId: 1, isDefault: false },
]
