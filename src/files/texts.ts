import { useTexts } from '@/api'

export const useFileTexts = () => useTexts('inForShopTools', 'ShopTools')
