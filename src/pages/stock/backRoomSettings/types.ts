import type { Text } from '@/api'

/** The uses of a device. */
export const types: { typeName: Text; note: Text; typeId: number; isDefault: boolean }[] = [
  { typeName: ['frontShop', '前店'], note: ['frontShopNote', '前店说明'], typeId: 0, isDefault: true },
  { typeName: ['backRoom', '后仓'], note: ['backRoomNote', '后仓说明'], typeId: 1, isDefault: false },
]
