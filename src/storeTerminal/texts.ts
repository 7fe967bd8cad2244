import { useTexts } from '@/api'

export const useStoreTexts = () => useTexts('StoreTerminalLaugale', 'ShopTools')
