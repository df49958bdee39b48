// How storage systems announce themselves in the inquiry data of their LUNs.
#pragma once

// The identification of a storage system begins with its machine type.
struct ZOL_MachineType {
    static constexpr char QOR[] = "8801";
    static constexpr char QORG4[] = "8804";
    static constexpr char MVR[] = "8850";
    static constexpr char HR5577[] = "5577";
};

// The whole identification, for the products whose LUNs need special treatment.
struct ZOL_ProductIdentification {
    static constexpr char QOR[] = "8801QOR";
    static constexpr char QORG4[] = "8804QOR";
    static constexpr char MVR[] = "8850MVR";
    static constexpr char HR3355[] = "HR3355";
};
