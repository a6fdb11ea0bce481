export const collisionBits = { wall: 1, hero: 2, enemy: 4, fuel: 8, convoy: 16, all: 0xffff } as const;
