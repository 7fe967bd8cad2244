const property = (propertyCode: string, propertyName: string, ...names: string[]) => ({
  propertyCode,
  propertyName,
  basPropertyValueList: names.map((propertyValueName, index) => ({
    propertyValueCode: `${propertyCode}${index + 1}`,
    propertyValueName,
  })),
})

/** Choices for each piece of some goods: how trousers are shortened, how a belt is wrapped. */
const options: Record<number, ReturnType<typeof property>[]> = {
  1028: [property('LEN', '长度', '改短 3 cm', '改短 5 cm', '改短 8 cm'), property('TIME', '取件', '当天', '三天后')],
  1021: [property('WRAP', '包装', '礼盒', '纸袋')],
}

export const optionsOf = (productId: unknown) => options[Number(productId)] ?? []
